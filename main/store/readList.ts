/** Reads a list that is stored as JSON. A damaged column never hides its row: it reads as empty. */
export function readList(json: string): unknown[] {
  try {
    const value: unknown = JSON.parse(json)
    return Array.isArray(value) ? value : []
  } catch {
    return []
  }
}

/** Reads the texts of a list that is stored as JSON. A damaged column reads as empty here, too. */
export function readTexts(json: string): string[] {
  return readList(json).filter(isText)
}

export const isText = (value: unknown): value is string => typeof value === 'string'

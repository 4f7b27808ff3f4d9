const MAX_LENGTH = 300

/** An id as a service gives it, and nothing for anything that can't be one. */
export function shortText(value: unknown): string | undefined {
  return typeof value === 'string' && value.length <= MAX_LENGTH ? value : undefined
}

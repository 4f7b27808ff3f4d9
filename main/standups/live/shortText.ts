const MAX_LENGTH = 300

/** Returns an id that a service has sent, or nothing if the value can't be an id. */
export function shortText(value: unknown): string | undefined {
  return typeof value === 'string' && value.length <= MAX_LENGTH ? value : undefined
}

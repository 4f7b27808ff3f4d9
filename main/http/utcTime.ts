/**
 * A time as a provider writes it (with any offset, or in milliseconds) as UTC text with milliseconds and "Z", so
 * that times compare as text whatever they came as. Nothing for what is no time.
 */
export function utcTime(value: unknown): string | undefined {
  if (typeof value !== 'number' && typeof value !== 'string') return undefined
  const time = new Date(typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : value)
  return Number.isNaN(time.getTime()) ? undefined : time.toISOString()
}

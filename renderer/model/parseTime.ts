/** Milliseconds since the epoch; undefined for no time and for a text that is none. */
export function parseTime(value: string | undefined): number | undefined {
  const time = value ? Date.parse(value) : Number.NaN
  return Number.isNaN(time) ? undefined : time
}

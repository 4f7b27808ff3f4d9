/** A sync's cursor, moved back so that what changed around it is read again. What is no time stays as it is. */
export function subtractOverlap(value: string, overlapMs: number): string {
  const time = Date.parse(value)
  return Number.isNaN(time) ? value : new Date(Math.max(0, time - overlapMs)).toISOString()
}

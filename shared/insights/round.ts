/** Rounds halves up, also those that the machine holds a trifle too small, such as 1.005. */
export function round(value: number, decimals = 0): number {
  const factor = 10 ** decimals
  return Math.round(value * factor * (1 + Number.EPSILON)) / factor
}

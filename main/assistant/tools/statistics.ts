/** Adds up what is known. Where nothing is, the sum is unknown too, and not 0. */
export function sumDefined(values: readonly (number | undefined)[]): number | undefined {
  const known = values.filter(value => value !== undefined)
  return known.length ? known.reduce((sum, value) => sum + value, 0) : undefined
}

export function median(values: readonly number[]): number {
  if (!values.length) return 0
  const sorted = values.toSorted((a, b) => a - b)
  const middle = sorted.length / 2
  return (sorted[Math.ceil(middle) - 1]! + sorted[Math.floor(middle)]!) / 2
}

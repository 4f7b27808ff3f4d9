interface Wanted<T> {
  matches(record: T): boolean
  compare(a: T, b: T): number
  skip?: number
  size: number
}

/**
 * One page of the matching records in order, and how many match. It reads the plain list each time, so edits
 * made directly to the data always count, and it never sorts more than a few pages' worth.
 */
export function pickPage<T>(
  records: readonly T[],
  { matches, compare, skip = 0, size }: Wanted<T>,
): { page: T[]; total: number } {
  const limit = skip + size
  const kept: T[] = []
  let last: T | undefined
  let total = 0
  const cut = () => {
    kept.sort(compare)
    if (kept.length > limit) kept.length = limit
  }
  // Lists mostly lie in order, one way or the other; from the right end nearly all of one can be passed over.
  const backwards = records.length > 1 && compare(records[0]!, records.at(-1)!) > 0
  for (let at = 0; at < records.length; at += 1) {
    const record = records[backwards ? records.length - 1 - at : at]!
    if (!matches(record)) continue
    total += 1
    if (last !== undefined && compare(record, last) >= 0) continue
    kept.push(record)
    if (kept.length < 2 * limit + 200) continue
    cut()
    last = kept[limit - 1]
  }
  cut()
  return { page: kept.slice(skip), total }
}

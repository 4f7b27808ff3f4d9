/**
 * `run` for every item, `limit` of them at a time, with the results in the order of the items. After a failure no
 * further item begins, and those under way are waited for: nothing goes on once the caller has been told.
 */
export async function mapConcurrent<Item, Result>(
  items: readonly Item[],
  limit: number,
  run: (item: Item, index: number) => Promise<Result>,
): Promise<Result[]> {
  const results = new Array<Result>(items.length)
  const failures: unknown[] = []
  let next = 0
  const work = async () => {
    while (next < items.length && !failures.length) {
      const index = next++
      try {
        results[index] = await run(items[index]!, index)
      } catch (error) {
        failures.push(error)
      }
    }
  }
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, work))
  if (failures.length) throw failures[0]
  return results
}

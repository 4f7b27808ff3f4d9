type Work = () => unknown

/** The time of each in milliseconds, as the median of runs that take turns: what slows the machine slows both. */
export async function compare(
  rounds: number,
  ours: Work,
  plain: Work,
): Promise<{ ours: number; plain: number }> {
  const times = { ours: [] as number[], plain: [] as number[] }
  for (let round = 0; round < rounds; round += 1) {
    times.ours.push(await timeOf(ours))
    times.plain.push(await timeOf(plain))
  }
  return { ours: median(times.ours), plain: median(times.plain) }
}

export async function timeOf(work: Work): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** The longest that anything else had to wait for its turn while the work went on. */
export async function longestHold(work: () => Promise<unknown>): Promise<number> {
  let longest = 0
  let last = performance.now()
  let isDone = false
  const beat = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
    if (!isDone) setImmediate(beat)
  }
  beat()
  await work()
  isDone = true
  await new Promise(resolve => setImmediate(resolve))
  return longest
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}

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

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}

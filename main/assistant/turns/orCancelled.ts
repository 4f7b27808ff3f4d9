export function throwIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error('Turn cancelled.')
}

/** "Stop" doesn't wait for work that is slow; what it still finds is dropped. */
export function orCancelled<Result>(work: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  return new Promise((resolve, reject) => {
    signal?.addEventListener('abort', () => reject(new Error('Turn cancelled.')), { once: true })
    work.then(resolve, reject)
  })
}

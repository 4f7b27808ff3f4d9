/** The longest time that a timer can hold; it would fire at once for more. */
const LONGEST_TIMER_MS = 2 ** 31 - 1

/** Ends early when the signal aborts, and never fails. */
export function sleep(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    if (signal?.aborted) return resolve()
    const wake = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', wake)
      resolve()
    }
    const timer = setTimeout(wake, Math.min(ms, LONGEST_TIMER_MS))
    signal?.addEventListener('abort', wake)
  })
}

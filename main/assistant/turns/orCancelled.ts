import { TURN_CANCELLED } from '../../../shared/assistant/assistant'

export function throwIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error(TURN_CANCELLED)
}

/** The outcome of the work, or a failure as soon as somebody stops the turn. What slow work still finds is dropped. */
export function orCancelled<Result>(work: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  return new Promise((resolve, reject) => {
    signal?.addEventListener('abort', () => reject(new Error(TURN_CANCELLED)), { once: true })
    work.then(resolve, reject)
  })
}

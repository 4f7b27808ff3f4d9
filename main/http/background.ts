import { AsyncLocalStorage } from 'node:async_hooks'

const scope = new AsyncLocalStorage<AbortSignal>()

/**
 * For syncs, checks and long tasks: every request that `work` makes, whichever code sends it, ends with the signal and
 * leaves room for what a person waits for.
 */
export function inBackground<Result>(signal: AbortSignal, work: () => Result): Result {
  return scope.run(signal, work)
}

/** The signal that ends the background work under way. There is none where a person waits for what is being done. */
export function backgroundSignal(): AbortSignal | undefined {
  return scope.getStore()
}

import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'

/** Lets this program run one job, which the next argument names, in place of the benchmarks. */
export const IN_OWN_PROCESS = '--run'

export interface OwnProcess<First> {
  /** The first message of the process. */
  first: First
  stop(): Promise<void>
}

/** Starts this program once more for one job, and waits for its first message. */
export async function startOwnProcess<First>(job: string, ...args: string[]): Promise<OwnProcess<First>> {
  const child = fork(fileURLToPath(import.meta.url), [IN_OWN_PROCESS, job, ...args])
  const ended = once(child, 'exit')
  const failed = ended.then(([code]) => {
    throw new Error(`The process for ${job} ended with ${code}.`)
  })
  const [first] = await Promise.race([once(child, 'message'), failed])
  failed.catch(() => {})
  return {
    first,
    async stop() {
      child.disconnect()
      await ended
    },
  }
}

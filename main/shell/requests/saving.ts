import { sleep } from '../../http/sleep'

const LONGEST_WAIT_MS = 10_000

const underWay = new Set<Promise<unknown>>()

/** Wraps what saves something that a person wrote: closing the window right afterwards must not cost it. */
export function saving<Input, Saved>(
  save: (input: Input) => Promise<Saved>,
): (input: Input) => Promise<Saved> {
  return input => {
    const saved = save(input)
    underWay.add(saved)
    const settle = () => underWay.delete(saved)
    saved.then(settle, settle)
    return saved
  }
}

/** Waits for what is being saved, though not for a service that doesn't answer. */
export async function finishSaving(): Promise<void> {
  await Promise.race([Promise.allSettled(underWay), sleep(LONGEST_WAIT_MS)])
}

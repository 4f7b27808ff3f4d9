import { fetchKey } from './textProtection'

let question: Promise<void> | undefined

/** Asks the system for the user's key while everything else goes on: people may have to unlock their key store first. */
export function askForKey(): Promise<void> {
  question ??= fetchKey().finally(() => {
    question = undefined
  })
  return question
}

/** Nobody knows until then whether there is a key. What needs a protected text waits for this, or holds up the process. */
export async function keyAnswered(): Promise<void> {
  await question
}

export const isKeyAwaited = () => question !== undefined

import { fetchKey } from './textProtection'

let question: Promise<void> | undefined

/** Asks the system for the user's key while everything else goes on: people may have to unlock their key store first. */
export function askForKey(): Promise<void> {
  question ??= fetchKey().finally(() => {
    question = undefined
  })
  return question
}

/**
 * Waits for the answer if the system was asked. Whoever needs a protected text awaits this first: reading it earlier
 * holds up the whole process.
 */
export async function keyAnswered(): Promise<void> {
  await question
}

export const isKeyAwaited = () => question !== undefined

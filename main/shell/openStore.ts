import { dataFolder } from '../../platform'
import { summarizeError } from '../log'
import { closeDb, getDb } from '../store/database'
import { explainStoreFailure } from '../store/explainStoreFailure'

/** Opens the database before anything else does, so that a failure is told in the user's words. */
export function openStore(): void {
  try {
    getDb()
    // Closing the database moves what SQLite still keeps beside the file into it. Otherwise deleted texts would stay
    // there.
    process.once('exit', closeDb)
  } catch (cause) {
    const explained = explainStoreFailure(cause)
    if (explained !== cause) throw explained
    const reason = summarizeError(cause)
    throw new Error(`The local data in ${dataFolder()} can't be opened: ${reason}`, { cause })
  }
}

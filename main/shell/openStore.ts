import { dataFolder } from '../../platform'
import { summarizeError } from '../log'
import { closeDb, getDb } from '../store/database'
import { explainStoreFailure } from '../store/explainStoreFailure'

/** The first access to the database, so that a failure is told in the user's words. */
export function openStore(): void {
  try {
    getDb()
    // What SQLite still keeps beside the file moves into it, and nothing stays there of what was deleted.
    process.once('exit', closeDb)
  } catch (cause) {
    const explained = explainStoreFailure(cause)
    if (explained !== cause) throw explained
    const reason = summarizeError(cause)
    throw new Error(`The local data in ${dataFolder()} can't be opened: ${reason}`, { cause })
  }
}

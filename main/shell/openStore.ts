import { dataFolder } from '../../platform'
import { getDb } from '../store/database'
import { summarizeError } from './log'

/** The first access to the database, so that a failure is told in the user's words. */
export function openStore(): void {
  try {
    getDb()
  } catch (cause) {
    const reason = summarizeError(cause)
    throw new Error(`The local data in ${dataFolder()} can't be opened: ${reason}`, { cause })
  }
}

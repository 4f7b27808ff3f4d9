import { inTransaction } from '../database'
import { getConnectionFromDb } from './connections'

/**
 * All of it or nothing, and nothing once the connection is gone: it may be removed while its site answers, and nobody
 * would clear away what came later. False then.
 */
export function storeWhileConnected(connectionId: string, write: () => void): boolean {
  return inTransaction(() => {
    if (!getConnectionFromDb(connectionId)) return false
    write()
    return true
  })
}

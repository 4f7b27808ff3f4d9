import { inTransaction } from '../database'
import { getConnectionFromDb } from './connections'

/**
 * Writes all of it or nothing, and nothing once the connection is gone, which it tells by false. A connection may be
 * removed while its site answers, and nobody would clear away what came later.
 */
export function storeWhileConnected(connectionId: string, write: () => void): boolean {
  return inTransaction(() => {
    if (!getConnectionFromDb(connectionId)) return false
    write()
    return true
  })
}

import { clearConfluenceDocBodies, getConfluenceSearchCoverage } from '../store/confluence/confluenceDocs'
import { inTransaction } from '../store/database'
import {
  deleteSyncMetadataByScopePrefix,
  getSyncMetadata,
  saveSyncMetadata,
} from '../store/sync/syncMetadata'
import { syncScopes } from '../store/sync/syncScopes'

/**
 * The version of the markdown that is made from Jira's and Confluence's texts. A new one makes the next syncs read all
 * of them again.
 */
const TEXT_FORMAT_VERSION = 3
const TEXT_FORMAT_SCOPE = 'text-format-version'

/** Each of these records is there once all tickets of the connection are read with what earlier versions left out. */
const TRANSLATED_PRIORITIES_SCOPE = 'translated-priorities'
const FINISH_TIMES_SCOPE = 'finish-times'

/** The records of how far the texts are mirrored. Without these, a sync begins anew. */
const CURSORS = [syncScopes.project, syncScopes.comments, syncScopes.pages]

/** For accounts that read Jira in another language than English, whose priorities earlier versions didn't know. */
export function ensureTranslatedPriorities(connectionId: string): void {
  readTicketsAgainOnce(connectionId, TRANSLATED_PRIORITIES_SCOPE)
}

/** Earlier versions went by when a ticket was resolved, which can be several sprints after it was finished. */
export function ensureFinishTimes(connectionId: string): void {
  readTicketsAgainOnce(connectionId, FINISH_TIMES_SCOPE)
}

/** Has all tickets read again, but not their histories, unless the record is there. What is here stays until then. */
function readTicketsAgainOnce(connectionId: string, scope: string): void {
  if (getSyncMetadata(connectionId, scope)) return
  inTransaction(() => {
    deleteSyncMetadataByScopePrefix(connectionId, syncScopes.project)
    saveSyncMetadata(connectionId, 'jira', scope, {})
  })
}

/** Has texts of an earlier format read again, and says whether there were any. */
export function ensureTextFormatVersion(connectionId: string): boolean {
  const stored = getSyncMetadata<{ version: number }>(connectionId, TEXT_FORMAT_SCOPE)
  if ((stored?.version ?? 1) >= TEXT_FORMAT_VERSION) return false
  return inTransaction(() => {
    const cursors = CURSORS.map(prefix => deleteSyncMetadataByScopePrefix(connectionId, prefix))
    const hadBodies = getConfluenceSearchCoverage(connectionId).bodiesIndexed > 0
    if (hadBodies) clearConfluenceDocBodies(connectionId)
    saveSyncMetadata(connectionId, 'jira', TEXT_FORMAT_SCOPE, { version: TEXT_FORMAT_VERSION })
    return hadBodies || cursors.some(count => count > 0)
  })
}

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

/** The record that is there once translated priorities are understood in all tickets of the connection. */
const TRANSLATED_PRIORITIES_SCOPE = 'translated-priorities'

/** The records of how far the texts are mirrored. Without these, a sync begins anew. */
const CURSORS = [syncScopes.project, syncScopes.comments, syncScopes.pages]

/**
 * Has all tickets read again, once. It is called for accounts that read Jira in another language than English, whose
 * priorities earlier versions didn't know.
 */
export function ensureTranslatedPriorities(connectionId: string): void {
  if (getSyncMetadata(connectionId, TRANSLATED_PRIORITIES_SCOPE)) return
  inTransaction(() => {
    deleteSyncMetadataByScopePrefix(connectionId, syncScopes.project)
    saveSyncMetadata(connectionId, 'jira', TRANSLATED_PRIORITIES_SCOPE, {})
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

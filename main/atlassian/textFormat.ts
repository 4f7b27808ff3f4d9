import { clearConfluenceDocBodies, getConfluenceSearchCoverage } from '../store/confluence/confluenceDocs'
import { inTransaction } from '../store/database'
import {
  deleteSyncMetadataByScopePrefix,
  getSyncMetadata,
  saveSyncMetadata,
} from '../store/sync/syncMetadata'
import { syncScopes } from '../store/sync/syncScopes'

/** Of the markdown that is made from Jira's and Confluence's texts. A new one makes the next syncs read all again. */
const TEXT_FORMAT_VERSION = 3
const TEXT_FORMAT_SCOPE = 'text-format-version'

/** There once the tickets of an account whose language isn't English are read with their priorities. */
const TRANSLATED_PRIORITIES_SCOPE = 'translated-priorities'

/** How far the texts are mirrored. Without these, a sync begins anew. */
const CURSORS = [syncScopes.project, syncScopes.comments, syncScopes.pages]

/** Earlier versions knew only English priorities. Has an account's tickets read again, once, if it reads others. */
export function ensureTranslatedPriorities(connectionId: string): void {
  if (getSyncMetadata(connectionId, TRANSLATED_PRIORITIES_SCOPE)) return
  inTransaction(() => {
    deleteSyncMetadataByScopePrefix(connectionId, syncScopes.project)
    saveSyncMetadata(connectionId, 'jira', TRANSLATED_PRIORITIES_SCOPE, {})
  })
}

/** True when texts of an earlier format were mirrored, which are then read again. */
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

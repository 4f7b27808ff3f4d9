import { readUnsaved } from '../../foundation/unsaved'
import { dropDraft } from '../../foundation/useDraft'

/** Drops the unsaved texts of a session that was deleted, since they can't be saved any more. */
export function forgetWritten(sessionId: string): void {
  for (const [key, { place }] of readUnsaved()) if (place?.brainstormId === sessionId) dropDraft(key)
}

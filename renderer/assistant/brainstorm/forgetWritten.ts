import { readUnsaved } from '../../foundation/unsaved'
import { dropDraft } from '../../foundation/useDraft'

/** For a session that was deleted: what was written in it can't be saved any more. */
export function forgetWritten(sessionId: string): void {
  for (const [key, { place }] of readUnsaved()) if (place?.brainstormId === sessionId) dropDraft(key)
}

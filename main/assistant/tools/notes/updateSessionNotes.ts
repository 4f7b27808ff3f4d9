/*
 * Replaces a brainstorm session's notes with the model's full text while taking account of edits
 * made to them in the meantime. The text is checked, rebased from the turn's notes onto the stored
 * ones, checked again and saved. The turn then remembers the model's text as the base for its next
 * call.
 */
import { rebaseText } from '../../../../shared/text/rebaseText'
import {
  requireBrainstormSession,
  updateBrainstormSessionContext,
} from '../../../store/assistant/brainstormSessions'
import type { BrainstormTurn } from '../../brainstorm/brainstormTurn'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { checkNotes } from './checkNotes'

const ADVICE = 'compress the content (drop resolved items, summarize findings) and call again.'

export const updateSessionNotes = defineTool({
  name: 'update_context_notes',
  description:
    "Rewrite this brainstorm session's persistent context notes (markdown). Call this whenever you learn something worth retaining — clarified requirements, findings from tickets/commits/docs, or ticket ideas taking shape. Always pass the FULL replacement content, organized under headings; this replaces whatever notes exist now, and the updated notes are shown to the user in the session sidebar and fed back to you on the next turn.",
  parameters: {
    markdown: requiredText("The full markdown content to save as this session's context notes."),
  },
  run({ markdown }, turn: BrainstormTurn) {
    const notes = checkNotes(markdown, ADVICE)
    // People write into the notes as well, also while the model is at work.
    const { contextMarkdown } = requireBrainstormSession(turn.sessionId)
    const { text } = rebaseText(turn.notes, notes, contextMarkdown)
    // Merging can make the text longer than what the model sent, so the length limit has to be
    // tested again before saving.
    updateBrainstormSessionContext(turn.sessionId, checkNotes(text, ADVICE))
    // The model is told only that its notes were saved, not what the merge made of them, so the
    // next rewrite starts from its own text.
    turn.notes = notes
    return { saved: true }
  },
})

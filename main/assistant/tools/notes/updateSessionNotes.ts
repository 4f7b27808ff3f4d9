import { updateBrainstormSessionContext } from '../../../store/assistant/brainstormSessions'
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
  run({ markdown }, { sessionId }: BrainstormTurn) {
    updateBrainstormSessionContext(sessionId, checkNotes(markdown, ADVICE))
    return { saved: true }
  },
})

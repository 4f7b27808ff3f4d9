/*
 * Stores the model's full text as the notes of the active workspace. Unlike the session tool of
 * the same name, it merges nothing: the trimmed text replaces what was there.
 */
import { saveAgentContextNotes } from '../../../store/assistant/contextNotes'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { requiredText } from '../parameters'
import { defineTool } from '../tool'
import { checkNotes } from './checkNotes'

export const updateWorkspaceNotes = defineTool({
  name: 'update_context_notes',
  description:
    'Rewrite your persistent working notes for this workspace conversation (markdown). Use this to retain key findings and decisions across turns — older chat messages are dropped from context as the thread grows, but these notes are always shown to you. Always pass the FULL replacement content, organized under headings.',
  parameters: {
    markdown: requiredText('The full markdown content to save as the workspace conversation notes.'),
  },
  run({ markdown }) {
    // Arguments are evaluated before the call, so when checkNotes throws on a blank or overlong
    // text, nothing is saved.
    saveAgentContextNotes(
      getActiveWorkspaceId(),
      checkNotes(markdown, 'compress the content and call again.'),
    )
    return { saved: true }
  },
})

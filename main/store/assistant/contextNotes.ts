import { getDb, statement } from '../database'
import { notesKey, writePreferenceRow } from '../workspaces/preferenceRows'

/** What the workspace's assistant keeps for itself: one text for all its conversations, empty at first. */
export function getAgentContextNotes(workspaceId: string): string {
  const notes = statement<string>('SELECT value FROM user_preferences WHERE key = ?').pluck()
  return notes.get(notesKey(workspaceId)) ?? ''
}

export function saveAgentContextNotes(workspaceId: string, markdown: string): void {
  writePreferenceRow(getDb(), notesKey(workspaceId), markdown)
}

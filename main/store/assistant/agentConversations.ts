/*
 * Stores the named conversations of each workspace and hands the deletion of their messages to the
 * message store. The list is sorted by the time of last use, so its order holds only if callers
 * touch a conversation with each turn.
 */
import { randomUUID } from 'node:crypto'
import type { AgentConversation } from '../../../shared/assistant/assistant'
import { inTransaction, statement } from '../database'
import { clearAgentMessagesForWorkspace } from './agentMessages'

/**
 * Equal times are settled by rowid, so the row added later comes first.
 */
const LIST_CONVERSATIONS = `
  SELECT id, title, created_at AS createdAt, updated_at AS updatedAt
  FROM agent_conversations WHERE quartzmill_workspace_id = ? ORDER BY updated_at DESC, rowid DESC`

/** Most recently used first. */
export function listAgentConversations(workspaceId: string): AgentConversation[] {
  return statement<AgentConversation>(LIST_CONVERSATIONS).all(workspaceId)
}

const INSERT_CONVERSATION = `
  INSERT INTO agent_conversations (id, quartzmill_workspace_id, title, created_at, updated_at)
  VALUES (@id, @workspaceId, @title, @createdAt, @updatedAt)`

export function createAgentConversation(workspaceId: string, title: string): AgentConversation {
  const now = new Date().toISOString()
  // A title of white space alone falls back to the default, while ' Ferries ' is stored as
  // 'Ferries'.
  const conversation = {
    id: randomUUID(),
    title: title.trim() || 'New conversation',
    createdAt: now,
    updatedAt: now,
  }
  statement(INSERT_CONVERSATION).run({ ...conversation, workspaceId })
  return conversation
}

/** Called with each turn in a conversation, since the list begins with the one that was used last. */
export function touchAgentConversation(conversationId: string): void {
  statement('UPDATE agent_conversations SET updated_at = ? WHERE id = ?').run(
    new Date().toISOString(),
    conversationId,
  )
}

export function deleteAgentConversation(workspaceId: string, conversationId: string): void {
  inTransaction(() => {
    // Messages and conversation go in one transaction, so a failure leaves both. Both statements
    // ask for the workspace, so an id from another one deletes nothing.
    clearAgentMessagesForWorkspace(workspaceId, conversationId)
    statement('DELETE FROM agent_conversations WHERE quartzmill_workspace_id = ? AND id = ?').run(
      workspaceId,
      conversationId,
    )
  })
}

/*
 * Stores chat messages by thread, which is a workspace together with a conversation id, or with
 * NULL for the default thread. Listing and clearing share the THREAD condition, so both mean the
 * same rows. Appending checks that a named conversation still has its row.
 */
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { statement } from '../database'
import { MESSAGE_COLUMNS, type MessageRow, rowToMessage, toolCallsToColumn } from './messageRecords'

/** Messages without a conversation belong to the workspace's default thread. */
const THREAD = 'quartzmill_workspace_id = @workspaceId AND conversation_id IS @conversationId'

/**
 * The inner query takes the newest rows and the outer one turns them round. It passes rowid on as
 * place, to settle equal times.
 */
const LIST_MESSAGES = `
  SELECT ${MESSAGE_COLUMNS} FROM (
    SELECT rowid AS place, * FROM agent_messages WHERE ${THREAD}
    ORDER BY created_at DESC, rowid DESC LIMIT @limit)
  ORDER BY created_at, place`

/** The thread's newest messages, oldest first. */
export function listAgentMessagesForWorkspace(
  workspaceId: string,
  conversationId?: string,
  limit = 200,
): AgentMessage[] {
  return statement<MessageRow>(LIST_MESSAGES)
    .all({ workspaceId, conversationId: conversationId ?? null, limit })
    .map(rowToMessage)
}

/**
 * A SELECT can carry a condition where VALUES cannot: for an unknown conversation it yields no
 * row, and the insert adds nothing without failing.
 */
const INSERT_MESSAGE = `
  INSERT INTO agent_messages (id, quartzmill_workspace_id, conversation_id, role, content, created_at, tool_calls_json)
  SELECT @id, @workspaceId, @conversationId, @role, @content, @createdAt, @toolCalls
  WHERE @conversationId IS NULL OR EXISTS (SELECT 1 FROM agent_conversations WHERE id = @conversationId)`

/** A conversation that was deleted meanwhile takes no more messages. */
export function appendAgentMessage(
  workspaceId: string,
  message: AgentMessage,
  conversationId?: string,
): void {
  const { id, role, content, createdAt } = message
  statement(INSERT_MESSAGE).run({
    id,
    role,
    content,
    createdAt,
    workspaceId,
    conversationId: conversationId ?? null,
    toolCalls: toolCallsToColumn(message),
  })
}

/** A named conversation stays, without its messages. */
export function clearAgentMessagesForWorkspace(workspaceId: string, conversationId?: string): void {
  // Without an id this clears the default thread, not the whole workspace: IS matches NULL with
  // NULL, where = would match nothing.
  statement(`DELETE FROM agent_messages WHERE ${THREAD}`).run({
    workspaceId,
    conversationId: conversationId ?? null,
  })
}

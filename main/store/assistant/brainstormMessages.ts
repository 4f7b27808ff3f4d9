/*
 * Stores the messages of brainstorm sessions and lists the newest of them, oldest first. Each
 * append also touches the session, with the message's own time, so the session list follows the
 * talk.
 */
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { inTransaction, statement } from '../database'
import { touchBrainstormSession } from './brainstormSessions'
import { MESSAGE_COLUMNS, type MessageRow, rowToMessage, toolCallsToColumn } from './messageRecords'

/**
 * A subquery has no rowid of its own, so it is passed on as place to order messages of equal time.
 */
const LIST_MESSAGES = `
  SELECT ${MESSAGE_COLUMNS} FROM (
    SELECT rowid AS place, * FROM brainstorm_messages WHERE session_id = ?
    ORDER BY created_at DESC, rowid DESC LIMIT ?)
  ORDER BY created_at, place`

/** The session's newest messages, oldest first. */
export function listBrainstormMessages(sessionId: string, limit = 200): AgentMessage[] {
  return statement<MessageRow>(LIST_MESSAGES).all(sessionId, limit).map(rowToMessage)
}

const INSERT_MESSAGE = `
  INSERT INTO brainstorm_messages (id, session_id, role, content, tool_calls_json, created_at)
  VALUES (@id, @sessionId, @role, @content, @toolCalls, @createdAt)`

export function appendBrainstormMessage(sessionId: string, message: AgentMessage): void {
  const { id, role, content, createdAt } = message
  // If either write fails, neither is kept, so a session's time never stems from a message that
  // was not stored.
  inTransaction(() => {
    const toolCalls = toolCallsToColumn(message)
    statement(INSERT_MESSAGE).run({ id, role, content, createdAt, sessionId, toolCalls })
    touchBrainstormSession(sessionId, createdAt)
  })
}

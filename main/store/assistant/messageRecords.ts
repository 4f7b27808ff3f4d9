/*
 * Turns rows of both message tables into messages and tool calls into their column, so chats and
 * brainstorm sessions store them alike. A message without tool calls has NULL in the column and no
 * such property when read.
 */
import type { AgentMessage } from '../../../shared/assistant/assistant'
import { readTexts } from '../readList'

export interface MessageRow extends Omit<AgentMessage, 'toolCallsUsed'> {
  toolCalls: string | null
}

export const MESSAGE_COLUMNS =
  'id, role, content, created_at AS createdAt, tool_calls_json AS toolCalls' as const

export function rowToMessage({ toolCalls, ...message }: MessageRow): AgentMessage {
  const toolCallsUsed = toolCalls === null ? [] : readTexts(toolCalls)
  return { ...message, ...(toolCallsUsed.length && { toolCallsUsed }) }
}

/** NULL for an answer that needed no tool. */
export function toolCallsToColumn({ toolCallsUsed }: AgentMessage): string | null {
  return toolCallsUsed?.length ? JSON.stringify(toolCallsUsed) : null
}

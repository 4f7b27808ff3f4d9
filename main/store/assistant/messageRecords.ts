import type { AgentMessage } from '../../../shared/assistant'

export interface MessageRow extends Omit<AgentMessage, 'toolCallsUsed'> {
  toolCalls: string | null
}

export const MESSAGE_COLUMNS =
  'id, role, content, created_at AS createdAt, tool_calls_json AS toolCalls' as const

export function rowToMessage({ toolCalls, ...message }: MessageRow): AgentMessage {
  const toolCallsUsed = toolCalls === null ? undefined : parseList(toolCalls)?.filter(isText)
  return { ...message, ...(toolCallsUsed && { toolCallsUsed }) }
}

/** NULL for an answer that needed no tool. */
export function toolCallsToColumn({ toolCallsUsed }: AgentMessage): string | null {
  return toolCallsUsed?.length ? JSON.stringify(toolCallsUsed) : null
}

/** Nothing for what isn't a list: a damaged column never hides its row. */
export function parseList(json: string): unknown[] | undefined {
  try {
    const value: unknown = JSON.parse(json)
    return Array.isArray(value) ? value : undefined
  } catch {
    return undefined
  }
}

export const isText = (value: unknown): value is string => typeof value === 'string'

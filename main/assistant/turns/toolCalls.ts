import type { AssistantMessage, ToolCall } from '../../gateway/chat'
import { parseBody } from '../../gateway/gatewayReply'

const LONGEST_NAME = 64

/** Finds the tools' names in what models write, such as "functions.get_ticket" and "get_ticket<|channel|>json". */
export function withToolNames(calls: readonly ToolCall[], tools: ReadonlyMap<string, unknown>): ToolCall[] {
  return calls.map(call => {
    const written = call.function.name
    const name = written.split(/\W+/).find(part => tools.has(part)) ?? written
    return { ...call, function: { ...call.function, name } }
  })
}

/**
 * The reply in the form in which makers take it back: they refuse a text of blanks alone, a call whose arguments are no
 * JSON object, and names that no tool can have, which models make up.
 */
export function asSentBack(reply: AssistantMessage): AssistantMessage {
  const tool_calls = reply.tool_calls?.map(call => {
    const { name, arguments: text } = call.function
    const called = {
      name: name.replaceAll(/[^\w-]/g, '_').slice(0, LONGEST_NAME),
      arguments: isObject(parseBody(text)) ? text : '{}',
    }
    return { ...call, function: called }
  })
  return { ...reply, content: reply.content?.trim() ? reply.content : null, tool_calls }
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Whether a call is incomplete in a reply that reached its limit. Only the last call can have ended before its
 * arguments began: an earlier one without arguments has none.
 */
export function isCutOff({ function: { arguments: text } }: ToolCall, isLast: boolean): boolean {
  return parseBody(text) === undefined && (isLast || text.trim() !== '')
}

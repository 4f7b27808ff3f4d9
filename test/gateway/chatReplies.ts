import type { Reply } from '../support/site/interceptions'
import type { Choice } from './answerChat'

/** Long enough for several pieces a call, short enough to end within words. */
const PIECE_LENGTH = 7

export function wholeReply({ model, text, toolCalls, finishReason }: Choice): Reply {
  const tool_calls = toolCalls.map(({ id, name, arguments: input }) => ({
    id,
    type: 'function',
    function: { name, arguments: input },
  }))
  const message = { role: 'assistant', content: text || null, ...(tool_calls.length && { tool_calls }) }
  return { body: { model: model.id, choices: [{ index: 0, message, finish_reason: finishReason }] } }
}

/** Server-sent events: a comment, the thinking, the text by words, then all tool calls piece by piece in turn. */
export function streamedReply({ model, text, toolCalls, finishReason }: Choice): Reply {
  const event = (delta: object, finish_reason: string | null = null) =>
    `data: ${JSON.stringify({ model: model.id, choices: [{ index: 0, delta, finish_reason }] })}\n\n`
  const events = [': OPENROUTER PROCESSING\n\n']
  if (model.thinkingTokens) events.push(event({ role: 'assistant', content: '', reasoning: 'Let me think.' }))
  for (const word of text.match(/\s*\S+\s*$|\s*\S+/g) ?? []) events.push(event({ content: word }))
  for (const [index, { id, name }] of toolCalls.entries())
    events.push(event({ tool_calls: [{ index, id, type: 'function', function: { name, arguments: '' } }] }))
  const longest = Math.max(0, ...toolCalls.map(call => call.arguments.length))
  for (let start = 0; start < longest; start += PIECE_LENGTH)
    for (const [index, call] of toolCalls.entries()) {
      const piece = call.arguments.slice(start, start + PIECE_LENGTH)
      const name = model.repeatsToolNames && call.name
      if (piece)
        events.push(event({ tool_calls: [{ index, function: { ...(name && { name }), arguments: piece } }] }))
    }
  events.push(event({ content: '' }, finishReason), 'data: [DONE]\n\n')
  return { headers: { 'content-type': 'text/event-stream' }, body: events.join('') }
}

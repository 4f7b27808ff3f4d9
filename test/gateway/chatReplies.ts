import type { Reply } from '../support/site/interceptions'
import type { Choice } from './answerChat'
import type { GatewayModel } from './models'
import { thoughtPieces } from './thoughts'

/** Cuts what a call is given into pieces, which may end in the middle of a word. */
const PIECE = /.{1,7}/gs

export function wholeReply({ model, text, isRefusal, toolCalls, finishReason }: Choice): Reply {
  const tool_calls = toolCalls.map(({ id, name, arguments: input }) => ({
    id,
    type: 'function',
    function: { name, arguments: input },
  }))
  const said = isRefusal ? { content: null, refusal: text } : { content: text || null }
  const message = { role: 'assistant', ...said, ...(tool_calls.length && { tool_calls }) }
  return { body: { model: model.id, choices: [{ index: 0, message, finish_reason: finishReason }] } }
}

/** As server-sent events: a comment, the thinking, the text by words, the thoughts before tool calls, and the calls. */
export function streamedReply({ model, text, isRefusal, toolCalls, finishReason }: Choice): Reply {
  const event = (delta: object, finish_reason: string | null = null) =>
    `data: ${JSON.stringify({ model: model.id, choices: [{ index: 0, delta, finish_reason }] })}\n\n`
  const events = [': OPENROUTER PROCESSING\n\n']
  if (model.thinkingTokens) events.push(event({ role: 'assistant', content: '', reasoning: 'Let me think.' }))
  for (const word of text.match(/\s*\S+\s*$|\s*\S+|\s+$/g) ?? [])
    events.push(event(isRefusal ? { refusal: word } : { content: word }))
  if (model.signsThoughts && toolCalls.length)
    for (const piece of thoughtPieces(toolCalls)) events.push(event({ reasoning_details: [piece] }))
  for (const piece of callPieces(model, toolCalls)) events.push(event({ tool_calls: [piece] }))
  events.push(event({ content: '' }, finishReason), 'data: [DONE]\n\n')
  return { headers: { 'content-type': 'text/event-stream' }, body: events.join('') }
}

/** Calls begin with their names. Their arguments follow in pieces, in turn unless the calls can't be told apart. */
function callPieces({ countsNoCalls, repeatsToolNames }: GatewayModel, toolCalls: Choice['toolCalls']) {
  const begin = ({ id, name }: Choice['toolCalls'][number], index: number) => {
    return { index, id, type: 'function', function: { name, arguments: '' } }
  }
  const rest = (call: Choice['toolCalls'][number], index: number) => {
    const name = repeatsToolNames && { name: call.name }
    const pieces = call.arguments.match(PIECE) ?? []
    return pieces.map(piece => ({ index, function: { ...name, arguments: piece } }))
  }
  if (countsNoCalls) return toolCalls.flatMap(call => [begin(call, 0), ...rest(call, 0)])
  const rests = toolCalls.map(rest)
  const longest = Math.max(0, ...rests.map(({ length }) => length))
  const inTurn = Array.from({ length: longest }, (_, place) => rests.flatMap(pieces => pieces[place] ?? []))
  return [...toolCalls.map(begin), ...inTurn.flat()]
}

import { isDeepStrictEqual } from 'node:util'
import type { ChatBody } from './gateway'
import { makerRefusal } from './gatewayRefusal'

type Calls = readonly { name: string }[]

/** What a model thought before these calls: one thought to read with its signature, and two that are sealed. */
const thoughtsBefore = (calls: Calls) => [
  { type: 'reasoning.text', index: 0, format: 'demo', text: 'First a look.', signature: signatureOf(calls) },
  { type: 'reasoning.encrypted', index: 0, id: 'long', data: signatureOf(calls).repeat(2 * HALF_A_THOUGHT) },
  { type: 'reasoning.encrypted', index: 0, id: 'short', data: signatureOf(calls) },
]
/** How many signatures make up half a sealed thought, which takes thousands of letters as a real one does. */
const HALF_A_THOUGHT = 250

const signatureOf = (calls: Calls) => Buffer.from(calls.map(({ name }) => name).join()).toString('base64')

/** What a model thought before these calls, in the pieces of a stream. */
export function thoughtPieces(calls: Calls): object[] {
  const [read, long, short] = thoughtsBefore(calls) as [object, object, object]
  const signature = signatureOf(calls)
  return [
    { ...read, text: 'First ', signature: null },
    { type: 'reasoning.text', index: 0, text: 'a look.', format: null },
    { type: 'reasoning.text', index: 0, signature },
    { ...long, data: signature.repeat(HALF_A_THOUGHT) },
    { type: 'reasoning.encrypted', index: 0, data: signature.repeat(HALF_A_THOUGHT) },
    short,
  ]
}

export function refuseLostThoughts({ messages }: ChatBody): void {
  for (const { tool_calls, reasoning_details } of messages)
    if (
      tool_calls &&
      !isDeepStrictEqual(reasoning_details, thoughtsBefore(tool_calls.map(call => call.function)))
    )
      throw makerRefusal(400, 'Google AI Studio', 'Function call is missing a thought_signature.')
}

import { randomUUID } from 'node:crypto'
import type { ToolCall } from './chat'
import { parseBody } from './gatewayReply'

export interface ToolCallPiece {
  index?: number
  id?: string | null
  function?: { name?: string | null; arguments?: string | null }
}

/** Puts together the tool calls of a stream, whose pieces may alternate between them. */
export class ToolCallPieces {
  private calls: { index: number; call: ToolCall }[] = []

  /** `place` stands in for a missing index. */
  add(piece: ToolCallPiece, place: number): void {
    const index = piece.index ?? place
    const { name, arguments: text } = piece.function ?? {}
    const call = this.find(index, piece) ?? this.begin(index)
    if (piece.id) call.id = piece.id
    // Some models repeat the whole name with each piece of the arguments.
    if (name && name !== call.function.name) call.function.name += name
    if (text) call.function.arguments += text
  }

  private find(index: number, piece: ToolCallPiece): ToolCall | undefined {
    const alike = this.calls.filter(known => known.index === index).map(({ call }) => call)
    const named = piece.id ? alike.find(({ id }) => id === piece.id) : undefined
    const latest = alike.at(-1)
    return named ?? (latest && beginsAnother(latest, piece) ? undefined : latest)
  }

  private begin(index: number): ToolCall {
    const call: ToolCall = { id: '', type: 'function', function: { name: '', arguments: '' } }
    this.calls.push({ index, call })
    return call
  }

  whole(): ToolCall[] {
    return this.calls
      .toSorted((a, b) => a.index - b.index)
      .map(({ call }) => ({ ...call, id: call.id || newId() }))
      .filter(call => call.function.name)
  }
}

/**
 * Whether a piece begins another call though it bears the same index, since some models count all calls as the first. A
 * new id alone says little: other models give one to each piece.
 */
function beginsAnother(latest: ToolCall, { id, function: { name, arguments: text } = {} }: ToolCallPiece) {
  if (!name) return false
  const hasOtherId = !!id && id !== latest.id
  const known = latest.function
  // Arguments that are complete don't go on.
  if (parseBody(known.arguments) !== undefined) return hasOtherId || !!text?.trim()
  return !known.arguments && hasOtherId && !!known.name && name !== known.name
}

/** Nine letters and digits: the one form that all makers take. */
const newId = () => randomUUID().replaceAll('-', '').slice(0, 9)

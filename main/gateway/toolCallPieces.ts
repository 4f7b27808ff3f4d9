import type { ToolCall } from './chat'

export interface ToolCallPiece {
  index?: number
  id?: string | null
  function?: { name?: string | null; arguments?: string | null }
}

/** Puts together the tool calls of a stream, whose pieces may alternate between them. */
export class ToolCallPieces {
  private calls = new Map<number, ToolCall>()

  /** `place` stands in for a missing index. */
  add(piece: ToolCallPiece, place: number): void {
    const index = piece.index ?? place
    const call = this.calls.get(index) ?? { id: '', type: 'function', function: { name: '', arguments: '' } }
    this.calls.set(index, call)
    const { name, arguments: text } = piece.function ?? {}
    if (piece.id) call.id = piece.id
    // Some models repeat the whole name with each piece of the arguments.
    if (name && name !== call.function.name) call.function.name += name
    if (text) call.function.arguments += text
  }

  whole(): ToolCall[] {
    return [...this.calls]
      .sort(([a], [b]) => a - b)
      .map(([, call]) => call)
      .filter(call => call.function.name)
  }
}

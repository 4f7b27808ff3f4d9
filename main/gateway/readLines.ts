/** The trimmed lines of a text that arrives in pieces, which may end in the middle of a character. */
export async function* readLines(pieces: AsyncIterable<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder()
  let rest = ''
  for await (const piece of pieces) {
    const lines = (rest + decoder.decode(piece, { stream: true })).split('\n')
    rest = lines.pop()!
    for (const line of lines) yield line.trim()
  }
  yield (rest + decoder.decode()).trim()
}

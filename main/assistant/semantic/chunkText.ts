import { cutText } from '../../../shared/text/cutText'

const CHUNK_CHARS = 4000
const MAX_CHUNKS_PER_ENTITY = 6

/**
 * Cuts a text into chunks of whole paragraphs, as many as fit into each. A paragraph that is too long for a chunk is
 * cut, and what is left after six chunks is dropped.
 */
export function chunkTextForEmbedding(text: string, maxChars = CHUNK_CHARS): string[] {
  const chunks: string[] = []
  let current = ''
  const flush = () => {
    if (current.trim()) chunks.push(current.trim())
    current = ''
  }
  for (const paragraph of text.trim().split(/\n{2,}/)) {
    if (paragraph.length > maxChars) {
      flush()
      chunks.push(...cut(paragraph, maxChars))
      continue
    }
    if (current.length + paragraph.length + 2 > maxChars) flush()
    current += current ? `\n\n${paragraph}` : paragraph
  }
  flush()
  return chunks.slice(0, MAX_CHUNKS_PER_ENTITY)
}

function* cut(text: string, maxChars: number): Generator<string> {
  for (let rest = text; rest; ) {
    const piece = cutText(rest, maxChars)
    yield piece
    rest = rest.slice(piece.length)
  }
}

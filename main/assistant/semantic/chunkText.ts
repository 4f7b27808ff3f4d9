import { cutText } from '../../../shared/text/cutText'

const CHUNK_CHARS = 4000
const MAX_CHUNKS_PER_ENTITY = 6

/** Whole paragraphs, as many as fit into a chunk; one too long for that is cut. What is left after six chunks is dropped. */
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

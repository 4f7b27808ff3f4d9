/*
 * Makes vectors without a model: each word's meaning is hashed to a few places, so the same text
 * gets the same vector each time. All texts are checked before the first is embedded, and one bad
 * text refuses the whole request.
 */
import { createHash } from 'node:crypto'
import type { Gateway } from './gateway'
import { gatewayRefusal } from './gatewayRefusal'
import { meaningOf } from './meanings'

const DIMENSIONS = 1536
const PLACES_PER_WORD = 12
const LONGEST_INPUT = 32_000

/** The last text's vector comes first: nothing but the index says whose it is. */
export function embedTexts(gateway: Gateway, { input }: { input: string[] }) {
  for (const text of input) {
    // Half a surrogate pair doesn't survive the way through UTF-8 and back, which is how broken
    // text is found.
    if (!text || text.length > LONGEST_INPUT || Buffer.from(text).toString() !== text)
      throw gatewayRefusal(400, "'$.input' is invalid. Please check the API reference.")
    if (gateway.moderated?.test(text)) throw gatewayRefusal(403, 'Your input was flagged.')
  }
  const data = input.map((text, index) => ({ object: 'embedding', index, embedding: embed(text) }))
  return { body: { object: 'list', data: data.reverse(), model: 'text-embedding-3-small' } }
}

/** Texts with words of like meaning point in like directions. */
function embed(text: string): number[] {
  const vector = new Array<number>(DIMENSIONS).fill(0)
  for (const word of text.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu) ?? []) {
    const meaning = meaningOf(word)
    if (!meaning) continue
    const digest = createHash('sha256').update(meaning).digest()
    for (let place = 0; place < PLACES_PER_WORD; place++) {
      // Two bytes give place and sign: 0x8601 is 34,305, which leaves 513, and its top bit is set,
      // so place 513 goes up by one. The digest's 32 bytes would do for 16 places.
      const bits = digest.readUInt16LE(place * 2)
      vector[bits % DIMENSIONS]! += bits & 0x8000 ? 1 : -1
    }
  }
  // A text without known words stays all zeros instead of becoming NaN.
  const length = Math.hypot(...vector) || 1
  return vector.map(value => value / length)
}

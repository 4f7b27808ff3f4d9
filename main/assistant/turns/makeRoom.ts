import { cutText } from '../../../shared/text/cutText'
import type { ChatMessage } from '../../gateway/chat'

const LEFT_OUT = '(left out for length)'
const CUT = '… (the rest was cut for length)'
/** A result that is cut to fewer characters than this is of no use to a model. */
const SHORTEST_RESULT = 200

/**
 * Shortens what was said until `fits` is true, or nothing is left to shorten. Earlier results go first, then the talk
 * before the question, which is message number `question`. Last, what the model has just looked up is cut to what fits.
 * Tells whether anything is left out that the model had read before.
 */
export function makeRoom(messages: ChatMessage[], question: number, fits: () => boolean): boolean {
  const latestCalls = messages.findLastIndex(message => 'tool_calls' in message)
  const places = messages.flatMap(({ role }, place) => (role === 'tool' ? [place] : []))
  const talk = messages.flatMap((_, place) => (place > 0 && place < question ? [place] : []))
  const earlier = [...places.filter(place => place < latestCalls), ...talk]
  for (const [count, place] of earlier.entries()) {
    if (fits()) return count > 0
    messages[place] = { ...messages[place]!, content: LEFT_OUT }
  }
  if (!fits())
    cutAlike(
      messages,
      places.filter(place => place > latestCalls),
      fits,
    )
  return earlier.length > 0
}

/** Cuts the messages at these places to the same length, the longest that fits. Shorter ones stay whole. */
function cutAlike(messages: ChatMessage[], places: readonly number[], fits: () => boolean): void {
  const texts = places.map(place => String(messages[place]!.content))
  const cutTo = (length: number) => {
    for (const [number, place] of places.entries()) {
      const text = texts[number]!
      const shortened = length < SHORTEST_RESULT ? LEFT_OUT : cutText(text, length) + CUT
      messages[place] = { ...messages[place]!, content: text.length > length ? shortened : text }
    }
  }
  let enough = 0
  let tooMuch = Math.max(...texts.map(text => text.length))
  while (tooMuch - enough > 1) {
    const length = Math.floor((enough + tooMuch) / 2)
    cutTo(length)
    if (fits()) enough = length
    else tooMuch = length
  }
  cutTo(enough)
}

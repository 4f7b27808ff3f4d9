import type { ChatMessage } from '../../gateway/chat'

const LEFT_OUT = '(left out for length)'

/**
 * Shortens what was said until `fits` is true, or nothing is left to shorten. Earlier results go first, then the talk
 * before the question, which is message number `question`, and last what the model has just looked up.
 */
export function makeRoom(messages: ChatMessage[], question: number, fits: () => boolean): void {
  const latestCalls = messages.findLastIndex(message => 'tool_calls' in message)
  const places = messages.flatMap(({ role }, place) => (role === 'tool' ? [place] : []))
  const talk = messages.flatMap((_, place) => (place > 0 && place < question ? [place] : []))
  const order = [
    ...places.filter(place => place < latestCalls),
    ...talk,
    ...places.filter(place => place > latestCalls),
  ]
  for (const place of order) {
    if (fits()) return
    messages[place] = { ...messages[place]!, content: LEFT_OUT }
  }
}

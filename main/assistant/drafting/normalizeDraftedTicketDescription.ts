import { cutText } from '../../../shared/text/cutText'

const LONGEST_DESCRIPTION = 20_000

/** Models like to wrap markdown in a code fence, whatever they are told. */
export function normalizeDraftedTicketDescription(content: string): string {
  const text = content.trim()
  const [opening] = /^```(markdown|md)?(?!\S)\s*/i.exec(text) ?? []
  // Without one, the last fence ends a piece of code in the description.
  const description = opening ? text.slice(opening.length).replace(/\s*```$/, '') : text
  if (!description) throw new Error('The agent returned an empty ticket draft. Try a more specific title.')
  return cutText(description, LONGEST_DESCRIPTION)
}

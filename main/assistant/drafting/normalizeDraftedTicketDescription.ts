import { cutText } from '../../../shared/text/cutText'

const LONGEST_DESCRIPTION = 20_000

/** Takes markdown out of the code fence in which models like to wrap it, whatever they are told. */
export function normalizeDraftedTicketDescription(content: string): string {
  const text = content.trim()
  const [opening] = /^```(markdown|md)?(?!\S)\s*/i.exec(text) ?? []
  // A fence at the end belongs to a piece of code in the description, unless another one opened the text.
  const description = opening ? text.slice(opening.length).replace(/\s*```$/, '') : text
  if (!description) throw new Error('The agent returned an empty ticket draft. Try a more specific title.')
  return cutText(description, LONGEST_DESCRIPTION)
}

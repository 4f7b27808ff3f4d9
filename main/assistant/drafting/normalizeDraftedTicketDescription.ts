import { cutText } from '../../../shared/cutText'

const LONGEST_DESCRIPTION = 20_000

/** Models like to wrap markdown in a code fence, whatever they are told. */
export function normalizeDraftedTicketDescription(content: string): string {
  const description = content
    .trim()
    .replace(/^```(markdown|md)?\s*/i, '')
    .replace(/\s*```$/, '')
    .trim()
  if (!description) throw new Error('The agent returned an empty ticket draft. Try a more specific title.')
  return cutText(description, LONGEST_DESCRIPTION)
}

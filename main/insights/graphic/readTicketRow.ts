export interface TicketRow {
  key: string
  title: string
  /** Who did it, how far it is, since when. */
  aside: string
}

const TICKET = /^\[?([A-Z][A-Z0-9]+-\d+)\]?(?:\s*[:—–]|\s+-)?\s+(.+)$/
const CODE = /\b(?:commits?|MRs?|merge requests?)\b|!\d/i

/**
 * Takes a report's line about one ticket apart. Notes about commits and merge requests are left out of the picture:
 * they are for those who read the report itself.
 */
export function readTicketRow(text: string): TicketRow | undefined {
  const [, key, rest] = TICKET.exec(text) ?? []
  if (!key || !rest) return undefined
  const notes: string[] = []
  let title = rest
  for (let start = startOfLastBracket(title); start > 0; start = startOfLastBracket(title)) {
    const note = title.slice(start + 1, -1).trim()
    if (note && !CODE.test(note)) notes.unshift(note)
    title = title.slice(0, start).trimEnd()
  }
  const dash = title.indexOf(' — ')
  if (dash > 0) {
    notes.unshift(title.slice(dash + 3).trim())
    title = title.slice(0, dash).trimEnd()
  }
  return { key, title, aside: notes.join(' · ') }
}

/** Where the bracket opens that ends the text; -1 when there is none or it isn't apart from the word before it. */
function startOfLastBracket(text: string): number {
  if (!/[)\]]$/.test(text)) return -1
  let depth = 0
  for (let at = text.length - 1; at > 0; at -= 1) {
    if (/[)\]]/.test(text[at]!)) depth += 1
    else if (/[([]/.test(text[at]!)) depth -= 1
    if (depth === 0) return text[at - 1] === ' ' ? at : -1
  }
  return -1
}

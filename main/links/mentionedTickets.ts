import { randomUUID } from 'node:crypto'
import { findTicketIdsByJiraKeys, listKnownJiraKeysFromDb } from '../store/jira/ticketKeys'
import { filterParsedKeysToKnown, type ParsedKey } from './jiraKeys'

interface Mention {
  /** What the link will be stored under, new for each mention. */
  id: string
  itemId: string
  ticketId: string
  jiraKey: string
  confidence: number
}

interface Keys {
  /** Whether only the keys of known tickets count. */
  strict: boolean
  /** The keys of all known tickets, read from the store when absent: whoever links many portions reads them once. */
  known?: ReadonlySet<string>
}

/** The tickets whose keys the items' texts mention. */
export function findMentionedTickets<Item extends { id: string }>(
  jiraConnectionId: string,
  items: readonly Item[],
  parse: (item: Item) => ParsedKey[],
  { strict, known = listKnownJiraKeysFromDb(jiraConnectionId) }: Keys,
): Mention[] {
  const found = items.flatMap(item =>
    filterParsedKeysToKnown(parse(item), known, strict).map(parsed => ({ itemId: item.id, ...parsed })),
  )
  const ticketIds = findTicketIdsByJiraKeys(
    jiraConnectionId,
    found.map(({ key }) => key),
  )
  return found.flatMap(({ itemId, key: jiraKey, confidence }) => {
    const ticketId = ticketIds.get(jiraKey)
    return ticketId ? [{ id: randomUUID(), itemId, ticketId, jiraKey, confidence }] : []
  })
}

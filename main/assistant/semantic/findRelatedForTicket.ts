/*
 * Collects what is related to a stored ticket from its embedding and from the words of its title.
 * The vector gives one ranked list, and each title term gives two more, one of tickets and one of
 * docs. The ticket itself is taken out of them before they are fused. A ticket that hasn't been
 * embedded yet is still answered by words.
 */
import type { RelatedItem } from '../../../shared/assistant/semantic'
import { getEntityVector } from '../../store/assistant/embeddings'
import { searchConfluenceDocsFromDb } from '../../store/confluence/confluenceSearch'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { findTicketInScope, searchTicketsFromDb } from '../../store/jira/ticketQueries'
import { nextTurn } from '../../store/nextTurn'
import { docItem, type FoundItem, findNearest, ticketItem } from './foundItems'
import { reciprocalRankFusion } from './reciprocalRankFusion'
import { significantTerms } from './significantTerms'

const TITLE_TERMS = 3

/**
 * The tickets and pages that have most to do with a ticket. No gateway is asked, since the ticket's own vector is the
 * question. Other work gets its turn between the searches.
 */
export async function findRelatedForTicket(ticketId: string, limit = 6): Promise<RelatedItem[]> {
  const connectionId = findConnectionForActiveWorkspace('jira')?.id
  // The lookup is bound to the workspace's own connection, so the id of another client's ticket
  // gives an empty result.
  const ticket = connectionId && findTicketInScope({ connectionId }, ticketId)
  if (!ticket) return []
  const lists: FoundItem<'ticket' | 'doc'>[][] = []
  const vector = getEntityVector('ticket', ticket.id)
  if (vector)
    lists.push(
      await findNearest(vector, { connectionId, entityTypes: ['ticket', 'doc'], limit: limit * 2 + 1 }),
    )
  for (const query of significantTerms(ticket.title, TITLE_TERMS)) {
    await nextTurn()
    lists.push(searchTicketsFromDb({ connectionId, query, limit: limit * 2 }).map(ticketItem))
    await nextTurn()
    lists.push(searchConfluenceDocsFromDb(connectionId, query, limit).map(({ doc }) => docItem(doc)))
  }
  // The ticket tends to be the nearest to its own vector, hence the one extra hit asked for above:
  // a limit of 6 asks for 13 and leaves 12. Removing it before the fusion matters, since ranks are
  // counted by position: the next item then moves up to first place.
  const others = lists.map(list => list.filter(({ id }) => id !== ticket.id))
  return reciprocalRankFusion(others)
    .slice(0, limit)
    .map(({ type, id, key, title }) => ({ type, id, key, title }))
}

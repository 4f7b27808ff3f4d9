/*
 * Looks for existing tickets that resemble a new one, first by the meaning of its title and
 * description, then by words of its title. Each search gives a ranked list, and the fusion puts
 * those tickets first that several lists agree on. Without a vector the word searches answer
 * alone; without a Jira connection the result is empty.
 */
import { cutText } from '../../../shared/text/cutText'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { searchTicketsFromDb } from '../../store/jira/ticketQueries'
import type { TicketScope } from '../../store/jira/ticketScope'
import { embedQuery } from './embedQuery'
import { type FoundItem, findNearest, ticketItem } from './foundItems'
import { reciprocalRankFusion } from './reciprocalRankFusion'
import { significantTerms } from './significantTerms'

const DESCRIPTION_CHARS = 400

export interface NewTicket {
  title: string
  descriptionMarkdown: string
  ticketScope?: TicketScope
  limit?: number
}

/** Tickets that may already say what a new one is going to say. */
export async function findLikelyDuplicateTickets({
  title,
  descriptionMarkdown,
  ticketScope,
  limit = 5,
}: NewTicket): Promise<{ id: string; key: string; title: string }[]> {
  const connectionId = findConnectionForActiveWorkspace('jira')?.id
  if (!connectionId) return []
  const lists: FoundItem[][] = []
  const vector = await embedQuery(`${title}\n${cutText(descriptionMarkdown, DESCRIPTION_CHARS)}`)
  if (vector)
    lists.push(await findNearest(vector, { connectionId, entityTypes: ['ticket'], limit: limit * 2 }))
  // Each term is searched by itself, so a ticket needn't contain them all, and one that matches
  // several rises in the fusion. "Login broken" gives two lists, each up to twice the limit long.
  // The scope narrows only these searches, and `connectionId` comes after it so that it can't be
  // overridden.
  for (const query of significantTerms(title))
    lists.push(searchTicketsFromDb({ ...ticketScope, connectionId, query, limit: limit * 2 }).map(ticketItem))
  return reciprocalRankFusion(lists)
    .slice(0, limit)
    .map(({ id, key, title: found }) => ({ id, key, title: found }))
}

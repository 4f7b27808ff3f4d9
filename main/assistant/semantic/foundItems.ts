/*
 * Brings tickets, docs and commits into one shape, so that lists from different searches can be
 * fused and shown together. The fusion recognizes an item by `type` and `id`, so both must be the
 * same whichever search found it. Vector hits carry only a type and an id, and `findNearest` reads
 * the records behind them from the store.
 */
import type { ConfluenceDocument } from '../../../shared/confluence/confluence'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { shortenText } from '../../../shared/text/shortenText'
import { searchEmbeddings } from '../../store/assistant/searchEmbeddings'
import type { EmbeddingSearch } from '../../store/assistant/searchVectors'
import { getConfluenceDocumentFromDb } from '../../store/confluence/confluenceDocs'
import { getTicketFromDb } from '../../store/jira/tickets'

export interface FoundItem<Type = 'ticket' | 'doc' | 'commit'> {
  type: Type
  id: string
  /** A ticket's key or a commit's short SHA. A document has neither and carries its title here. */
  key: string
  title: string
  snippet?: string
}

export const ticketItem = ({ id, key, title, description }: Ticket): FoundItem<'ticket'> => ({
  type: 'ticket',
  id,
  key,
  title,
  snippet: snippetFrom(description.body),
})

export const docItem = ({ id, title, body }: ConfluenceDocument): FoundItem<'doc'> => ({
  type: 'doc',
  id,
  key: title,
  title,
  snippet: snippetFrom(body.body),
})

export const commitItem = ({ id, shortSha, title, message }: GitCommit): FoundItem<'commit'> => ({
  type: 'commit',
  id,
  key: shortSha,
  title,
  snippet: snippetFrom(message),
})

export function snippetFrom(text: string, maxChars = 180): string | undefined {
  // Whitespace is collapsed before shortening, so line breaks and indents don't use up the 180
  // characters. A text of nothing but whitespace gives `undefined`, not an empty snippet.
  return shortenText(text.trim().replace(/\s+/g, ' '), maxChars) || undefined
}

/** The connection's tickets and documents that are nearest in meaning. What is embedded may have gone since. */
export async function findNearest(
  vector: Float32Array,
  search: EmbeddingSearch,
): Promise<FoundItem<'ticket' | 'doc'>[]> {
  const hits = await searchEmbeddings(vector, search)
  // The order of the hits is kept, because the fusion ranks by position. A hit whose record is
  // gone is dropped, so the list may be shorter than the limit.
  return hits.flatMap<FoundItem<'ticket' | 'doc'>>(({ entityType, entityId }) => {
    if (entityType === 'ticket') {
      const ticket = getTicketFromDb(entityId)
      return ticket ? [ticketItem(ticket)] : []
    }
    // Whatever isn't a ticket is looked up as a doc, so a further entity type would need a branch
    // of its own.
    const document = getConfluenceDocumentFromDb(entityId)
    return document ? [docItem(document)] : []
  })
}

/*
 * Answers a query from up to four ranked lists: nearest by meaning, then tickets, docs and commits
 * by words. The fusion merges them by rank, since the scores of such different searches can't be
 * compared. Tickets and docs need a Jira connection and commits a GitLab one; a source without its
 * connection adds no list. Commits are found by words alone.
 */
import { searchConfluenceDocsFromDb } from '../../store/confluence/confluenceSearch'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { searchGitCommitsFromDb } from '../../store/gitlab/commitQueries'
import { searchTicketsFromDb } from '../../store/jira/ticketQueries'
import type { TicketScope } from '../../store/jira/ticketScope'
import { embedQuery } from './embedQuery'
import { commitItem, docItem, type FoundItem, findNearest, ticketItem } from './foundItems'
import { reciprocalRankFusion } from './reciprocalRankFusion'

const SOURCES = ['tickets', 'docs', 'commits'] as const
const MOST_RESULTS = 20

export interface SemanticSearch {
  query: string
  /** Where to search: everywhere when no source is named. */
  sources?: readonly (typeof SOURCES)[number][]
  limit?: number
  /** Narrows the search by words, not the one by meaning. */
  ticketScope?: TicketScope
}

export interface SemanticSearchResult {
  results: (FoundItem & { score: number })[]
  /** False when only words were compared. */
  usedVectorIndex: boolean
}

/** Searches what the active workspace has mirrored, by meaning and by words. */
export async function runSemanticSearch({
  query,
  sources = [],
  limit = 10,
  ticketScope,
}: SemanticSearch): Promise<SemanticSearchResult> {
  const wanted = sources.length ? sources : SOURCES
  // Keeps the number of results between 1 and 20: a limit of 0 gives 1, and 50 gives 20. Each list
  // is asked for twice as many, so that items ranked lower in several lists can still rise.
  const count = Math.min(Math.max(limit, 1), MOST_RESULTS)
  const jira = findConnectionForActiveWorkspace('jira')
  const gitlab = findConnectionForActiveWorkspace('gitlab')
  const lists: FoundItem[][] = []
  let usedVectorIndex = false
  if (jira) {
    const connectionId = jira.id
    const entityTypes = [
      ...(wanted.includes('tickets') ? (['ticket'] as const) : []),
      ...(wanted.includes('docs') ? (['doc'] as const) : []),
    ]
    // A search for commits alone leaves `entityTypes` empty and doesn't wait for the gateway.
    const vector = entityTypes.length ? await embedQuery(query) : undefined
    if (vector) {
      const nearest = await findNearest(vector, { connectionId, entityTypes, limit: count * 2 })
      // A vector alone isn't enough: when nothing embedded was found, the results come from words
      // only.
      usedVectorIndex = nearest.length > 0
      lists.push(nearest)
    }
    if (wanted.includes('tickets'))
      lists.push(
        searchTicketsFromDb({ ...ticketScope, connectionId, query, limit: count * 2 }).map(ticketItem),
      )
    if (wanted.includes('docs'))
      lists.push(searchConfluenceDocsFromDb(connectionId, query, count * 2).map(({ doc }) => docItem(doc)))
  }
  if (gitlab && wanted.includes('commits'))
    lists.push(searchGitCommitsFromDb(gitlab.id, query, count * 2).map(commitItem))
  // Items with equal scores keep the order of the lists, so a hit by meaning, pushed first,
  // precedes a hit by words of the same rank.
  return { results: reciprocalRankFusion(lists).slice(0, count), usedVectorIndex }
}

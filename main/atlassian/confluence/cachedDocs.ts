import type { ConfluenceDocument, DocRelevanceResult, DocSummary } from '../../../shared/confluence'
import { rankDocsForTicket } from '../../../shared/rankDocsForTicket'
import {
  type ConfluenceSearchCoverage,
  getConfluenceDocumentFromDb,
  getConfluenceSearchCoverage,
  listConfluenceDocsFromDb,
  listConfluenceDocumentsFromDb,
  upsertConfluenceDocument,
} from '../../store/confluence/confluenceDocs'
import {
  type ConfluenceSearchResult,
  searchConfluenceDocsFromDb,
} from '../../store/confluence/confluenceSearch'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { getTicketFromDb } from '../../store/jira/tickets'
import { resolveAtlassianReadAccess } from '../readAccess'
import { docId, getConfluencePage } from './pages'
import { NOT_CONNECTED } from './refreshDocs'

const RANKED_DOCS = 100

/** As Confluence has it now; while the workspace can't reach Confluence, as it was last read. */
export async function getCachedConfluenceDocument(id: string): Promise<ConfluenceDocument> {
  const cached = getConfluenceDocumentFromDb(id)
  const connection = findConnectionForActiveWorkspace('jira')
  if (connection?.status !== 'connected') return cached ?? fail(NOT_CONNECTED)
  const access = await resolveAtlassianReadAccess(connection, 'confluence-read').catch(() => undefined)
  if (!access) return cached ?? fail('Atlassian credentials are missing. Reconnect Jira and try again.')
  if (!cached) return fail('That Confluence doc is not in the local cache.')
  // On this workspace's site, a page of another one is a different page under the same number.
  if (id !== docId(connection.id, cached.source.externalId)) return cached
  const document = await getConfluencePage({ connection, access }, cached)
  storeWhileConnected(connection.id, () => upsertConfluenceDocument(connection.id, document))
  return getConfluenceDocumentFromDb(id) ?? document
}

function fail(message: string): never {
  throw new Error(message)
}

/** Newest change first. */
export function listCachedConfluenceDocs(limit = 25): DocSummary[] {
  return inCache([], connectionId => listConfluenceDocsFromDb(connectionId, limit))
}

/** Each with the part of it that matches. */
export function searchCachedConfluenceDocs(query: string, limit = 25): ConfluenceSearchResult[] {
  return inCache([], connectionId => searchConfluenceDocsFromDb(connectionId, query, limit))
}

/**
 * How many pages a search covers, and of how many it knows the text.
 * @public the assistant tells it with its results
 */
export function cachedConfluenceSearchCoverage(): ConfluenceSearchCoverage {
  return inCache({ totalDocs: 0, bodiesIndexed: 0 }, getConfluenceSearchCoverage)
}

/** The newest pages, those first that have most in common with the ticket. */
export function rankCachedConfluenceDocsForTicket(ticketId: string, limit = 25): DocRelevanceResult[] {
  return inCache([], connectionId => {
    const documents = listConfluenceDocumentsFromDb(connectionId, RANKED_DOCS)
    const ranked = rankDocsForTicket({
      docs: listConfluenceDocsFromDb(connectionId, RANKED_DOCS),
      documentsById: Object.fromEntries(documents.map(document => [document.id, document])),
      ticket: getTicketFromDb(ticketId),
    })
    return ranked.slice(0, limit)
  })
}

/** The store would take a missing connection for all of them. */
function inCache<Found>(nothing: Found, find: (connectionId: string) => Found): Found {
  const connection = findConnectionForActiveWorkspace('jira')
  return connection ? find(connection.id) : nothing
}

import { KeyStoreLocked } from '../../../platform/KeyStoreLocked'
import type {
  ConfluenceDocument,
  DocRelevanceResult,
  DocSummary,
} from '../../../shared/confluence/confluence'
import { rankDocsForTicket } from '../../../shared/confluence/rankDocsForTicket'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { sleep } from '../../http/sleep'
import {
  type ConfluenceSearchCoverage,
  deleteConfluenceDocs,
  getConfluenceDocumentFromDb,
  getConfluenceSearchCoverage,
  listConfluenceDocsFromDb,
  listConfluenceDocumentsFromDb,
  listNewestDocsOfEachSpace,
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
import { docId, getConfluencePage, PAGE_DELETED, PageGone } from './pages'
import { NOT_CONNECTED } from './refreshDocs'
import { findConfluenceSpaces } from './spaces'

const RANKED_DOCS = 100

/** How long a page that is here waits for what Confluence says of it. */
const PATIENCE_MS = 3_000

/** The page as Confluence has it now or, while Confluence is slow or out of reach, as it was last read. */
export async function getCachedConfluenceDocument(id: string): Promise<ConfluenceDocument> {
  const cached = getConfluenceDocumentFromDb(id)
  const connection = findConnectionForActiveWorkspace('jira')
  if (connection?.status !== 'connected') return cached ?? fail(NOT_CONNECTED)
  const access = await resolveAtlassianReadAccess(connection, 'confluence-read').catch(error => {
    if (!cached && error instanceof KeyStoreLocked) throw error
  })
  if (!access) return cached ?? fail('Atlassian credentials are missing. Reconnect Jira and try again.')
  if (!cached) return fail('That Confluence doc is not in the local cache.')
  // A page of another workspace's site isn't asked for: this site has a different one under the same number.
  if (id !== docId(connection.id, cached.source.externalId)) return cached
  const reading = readDocument({ connection, access }, cached)
  if (!cached.body.body) return reading
  const shown = reading.catch(error => (getConfluenceDocumentFromDb(id) ? cached : Promise.reject(error)))
  return Promise.race([shown, sleep(PATIENCE_MS).then(() => cached)])
}

/** Reads the page from Confluence, and stores it, however late it comes. */
async function readDocument(site: Site, cached: ConfluenceDocument): Promise<ConfluenceDocument> {
  const { id: connectionId } = site.connection
  try {
    const document = await getConfluencePage(site, cached)
    storeWhileConnected(connectionId, () => upsertConfluenceDocument(connectionId, document))
    return getConfluenceDocumentFromDb(cached.id) ?? document
  } catch (error) {
    const isHidden = failedWith(error, 404) && (await isSpaceListed(site, cached.spaceId))
    if (!isHidden && !(error instanceof PageGone)) throw error
    deleteConfluenceDocs([cached.id])
    throw isHidden ? new PageGone(PAGE_DELETED) : error
  }
}

/**
 * Whether the account still sees a space. If it does, a page that is missing there is gone: someone whose token has
 * expired would be told of no space either.
 */
async function isSpaceListed(site: Site, key: string): Promise<boolean> {
  const spaces = await findConfluenceSpaces(site).catch(() => [])
  return spaces?.some(space => space.key === key) ?? false
}

function fail(message: string): never {
  throw new Error(message)
}

/** The pages that are stored, the most recently changed first. */
export function listCachedConfluenceDocs(): DocSummary[] {
  return inCache([], listNewestDocsOfEachSpace)
}

/** The pages that match a query, each with the part of it that does. */
export function searchCachedConfluenceDocs(
  query: string,
  limit = 25,
  spaceId?: string,
): ConfluenceSearchResult[] {
  return inCache([], connectionId => searchConfluenceDocsFromDb(connectionId, query, limit, spaceId))
}

/** How many pages a search covers, and of how many it knows the text. */
export function cachedConfluenceSearchCoverage(): ConfluenceSearchCoverage {
  return inCache({ totalDocs: 0, bodiesIndexed: 0 }, getConfluenceSearchCoverage)
}

/** The newest pages in a new order: those first that have most in common with the ticket. */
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

/** Looks into the store for the workspace's connection. Without one, the store would look through all of them. */
function inCache<Found>(nothing: Found, find: (connectionId: string) => Found): Found {
  const connection = findConnectionForActiveWorkspace('jira')
  return connection ? find(connection.id) : nothing
}

/*
 * Answers requests about Confluence documents. Listing, reading, searching and ranking against a
 * ticket go to the cached documents, while the refresh runs a manual sync wrapped in thenEmbed, as
 * the Jira sync is. Search results pass through a schema on their way out, the other answers go
 * back as they come.
 */
import { type confluenceRequests, docSearchResultSchema } from '../../../../shared/confluence/confluence'
import { thenEmbed } from '../../../assistant/semantic/scheduleEmbeddingDrain'
import {
  getCachedConfluenceDocument,
  listCachedConfluenceDocs,
  rankCachedConfluenceDocsForTicket,
  searchCachedConfluenceDocs,
} from '../../../atlassian/confluence/cachedDocs'
import { runManualConfluenceRefresh } from '../../sync/manualSyncs'
import type { Handlers } from '../handler'

export const confluenceHandlers: Handlers<typeof confluenceRequests> = {
  confluenceListDocs: () => listCachedConfluenceDocs(),
  confluenceGetDocument: ({ docId }) => getCachedConfluenceDocument(docId),
  // The page lists what was found without its texts, which can be long.
  confluenceSearchDocs: ({ query, limit, spaceId }) =>
    searchCachedConfluenceDocs(query, limit, spaceId).map(found => docSearchResultSchema.parse(found)),
  confluenceRankDocsForTicket: ({ ticketId, limit }) => rankCachedConfluenceDocsForTicket(ticketId, limit),
  confluenceRefreshDocs: thenEmbed(runManualConfluenceRefresh),
}

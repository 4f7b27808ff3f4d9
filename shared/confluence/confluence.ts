import { z } from 'zod'
import { markdownSchema } from '../markdown'
import { noInput } from '../noInput'
import { providerSourceSchema } from '../providerSource'
import { request } from '../request'

export const docSummarySchema = z.object({
  id: z.string(),
  source: providerSourceSchema,
  title: z.string(),
  /** The key of the space, not Confluence's id of it. */
  spaceId: z.string(),
  updatedAt: z.string(),
  bodyCached: z.boolean().optional(),
})
export type DocSummary = z.output<typeof docSummarySchema>

/** How many of a space's newest pages are listed. A search finds the older ones. */
export const LISTED_DOCS_OF_SPACE = 25

/** A Confluence page with its text. The type isn't called `Document`, since the browser has one of that name. */
export const documentSchema = docSummarySchema.extend({ body: markdownSchema, version: z.number() })
export type ConfluenceDocument = z.output<typeof documentSchema>

export const confluenceRefreshResultSchema = z.object({
  docs: docSummarySchema.array(),
  bodiesPrefetched: z.number(),
  bodyPrefetchFailures: z.number(),
})
export type ConfluenceRefreshResult = z.output<typeof confluenceRefreshResultSchema>

export const docSearchResultSchema = z.object({
  doc: docSummarySchema,
  match: z.enum(['none', 'title', 'space', 'body']),
})
export type DocSearchResult = z.output<typeof docSearchResultSchema>

export const docRelevanceResultSchema = z.object({ doc: docSummarySchema, score: z.number().min(0) })
export type DocRelevanceResult = z.output<typeof docRelevanceResultSchema>

/** Without space keys, every space of the site is refreshed. */
export const confluenceRefreshInputSchema = z
  .object({ spaceKeys: z.string().array().optional() })
  .prefault({})
export type ConfluenceRefreshInput = z.output<typeof confluenceRefreshInputSchema>

const resultLimitSchema = z.int().min(1).max(100).optional()

export const getDocumentInputSchema = z.object({ docId: z.string() })
/** Without a space, every page of the workspace is searched. */
export const confluenceSearchDocsInputSchema = z.object({
  query: z.string(),
  spaceId: z.string().optional(),
  limit: resultLimitSchema,
})
export const confluenceRankDocsForTicketInputSchema = z.object({
  ticketId: z.string(),
  limit: resultLimitSchema,
})

export const confluenceRequests = {
  confluenceListDocs: request('confluence:listDocs', 'listConfluenceDocs', noInput, docSummarySchema.array()),
  confluenceRefreshDocs: request(
    'confluence:refreshDocs',
    'refreshConfluenceDocs',
    confluenceRefreshInputSchema,
    confluenceRefreshResultSchema,
  ),
  confluenceGetDocument: request(
    'confluence:getDocument',
    'getConfluenceDocument',
    getDocumentInputSchema,
    documentSchema,
    (docId: string) => ({ docId }),
  ),
  confluenceSearchDocs: request(
    'confluence:searchDocs',
    'searchConfluenceDocs',
    confluenceSearchDocsInputSchema,
    docSearchResultSchema.array(),
    (query: string, spaceId?: string) => ({ query, ...(spaceId && { spaceId }) }),
  ),
  confluenceRankDocsForTicket: request(
    'confluence:rankDocsForTicket',
    'rankConfluenceDocsForTicket',
    confluenceRankDocsForTicketInputSchema,
    docRelevanceResultSchema.array(),
    (ticketId: string) => ({ ticketId }),
  ),
}

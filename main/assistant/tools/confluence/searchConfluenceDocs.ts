/*
 * Searches the cached Confluence pages and tells the model for each hit where the words were
 * found. Bodies are left out; get_confluence_doc reads them by the id returned here.
 */
import type { ConfluenceDocument } from '../../../../shared/confluence/confluence'
import {
  cachedConfluenceSearchCoverage,
  searchCachedConfluenceDocs,
} from '../../../atlassian/confluence/cachedDocs'
import { limit, requiredText } from '../parameters'
import { defineTool } from '../tool'

export const searchConfluenceDocs = defineTool({
  name: 'search_confluence_docs',
  description: 'Search cached Confluence pages by title, space, or body text.',
  parameters: { query: requiredText(), limit: limit(25, 10) },
  run({ query, limit }) {
    // Only the blank check and findMatch use this form; the search gets the query as it was typed.
    const needle = query.trim().toLowerCase()
    if (!needle) throw new Error('query must be a non-empty string.')
    const results = searchCachedConfluenceDocs(query, limit).map(({ doc }) => {
      const { id, title, spaceId, updatedAt } = doc
      return { id, title, spaceId, match: findMatch(doc, needle), updatedAt }
    })
    return { results, coverage: cachedConfluenceSearchCoverage() }
  },
})

/** Where a page that was found has the words. */
function findMatch(
  { title, spaceId, bodyCached }: ConfluenceDocument,
  needle: string,
): 'title' | 'space' | 'body' {
  // The first place that has the words wins. The body is concluded, not checked: with neither
  // title nor space matching, a page with a cached body reports body, and one without falls back
  // to title.
  if (title.toLowerCase().includes(needle)) return 'title'
  if (spaceId.toLowerCase().includes(needle)) return 'space'
  return bodyCached ? 'body' : 'title'
}

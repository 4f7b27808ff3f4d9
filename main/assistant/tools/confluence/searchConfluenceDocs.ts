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
    const needle = query.trim().toLowerCase()
    if (!needle) throw new Error('query must be a non-empty string.')
    const results = searchCachedConfluenceDocs(query, limit).map(({ doc }) => {
      const { id, title, spaceId, updatedAt, bodyCached } = doc
      const inSpace = spaceId.toLowerCase().includes(needle) && 'space'
      const match = title.toLowerCase().includes(needle)
        ? 'title'
        : inSpace || (bodyCached ? 'body' : 'title')
      return { id, title, spaceId, match, updatedAt }
    })
    return { results, coverage: cachedConfluenceSearchCoverage() }
  },
})

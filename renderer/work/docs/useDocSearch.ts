import { useMemo } from 'react'
import type { ConfluenceDocument, DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import { searchDocs } from './model/searchDocs'
import { useFoundDocs } from './useFoundDocs'

interface DocSearchInput {
  activeSpaceId?: string
  docs: readonly DocSummary[]
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  query: string
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>
}

/**
 * The pages that match a query. Those that the back end finds come first, since it knows all texts and ranks them
 * better; those that only the page finds follow.
 */
export function useDocSearch({ activeSpaceId, docs, documentsById, query, onSearchDocs }: DocSearchInput) {
  const found = useFoundDocs(query, activeSpaceId, onSearchDocs)
  return useMemo(() => {
    const here = searchDocs({ docs, documentsById, query })
    if (!found) return here
    const listed = new Set(found.map(({ doc }) => doc.id))
    return [...found, ...here.filter(({ doc }) => !listed.has(doc.id))]
  }, [docs, documentsById, query, found])
}

import { useEffect, useEffectEvent, useState } from 'react'
import type { DocSearchResult, DocSummary } from '../../../shared/confluence'

/**
 * What the back end finds for the query, of the documents given. Until its answer comes, that to the query
 * before stays, so that the list does not jump at every letter; an answer to an older query never replaces it.
 */
export function useFoundDocs(
  query: string,
  docs: readonly DocSummary[],
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>,
): DocSearchResult[] | undefined {
  const [found, setFound] = useState<DocSearchResult[]>()
  const search = useEffectEvent(onSearchDocs)
  useEffect(() => {
    let newest = true
    const settle = (results?: DocSearchResult[]) => {
      if (newest) setFound(results)
    }
    if (query.trim()) {
      const listed = new Set(docs.map(({ id }) => id))
      search(query).then(
        results => settle(results.filter(({ doc }) => listed.has(doc.id))),
        () => settle(),
      )
    } else settle()
    return () => {
      newest = false
    }
  }, [query, docs])
  return found
}

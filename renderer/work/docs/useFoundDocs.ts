import { useMemo } from 'react'
import type { DocSearchResult, DocSummary } from '../../../shared/confluence/confluence'
import { useNewestReply } from '../../foundation/useNewestReply'

/**
 * What the back end finds for the query, of the documents given. Until its answer comes, that to the query before
 * stays, so that the list does not jump at every letter; when it fails, the page searches by itself.
 */
export function useFoundDocs(
  query: string,
  docs: readonly DocSummary[],
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>,
): DocSearchResult[] | undefined {
  const found = useNewestReply(
    query.trim() ? query : undefined,
    question => onSearchDocs(question).catch(() => undefined),
    { keepLast: true },
  )
  return useMemo(() => {
    const listed = new Set(docs.map(({ id }) => id))
    return found?.filter(({ doc }) => listed.has(doc.id))
  }, [found, docs])
}

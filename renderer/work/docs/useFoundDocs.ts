import { useMemo } from 'react'
import type { DocSearchResult } from '../../../shared/confluence/confluence'
import { useNewestReply } from '../../foundation/useNewestReply'

/**
 * What the back end finds for the query in a space, or in all of them. Until its answer comes, the answer to the query
 * before stays, so that the list does not jump at every letter. Undefined if the search fails: then the page searches
 * by itself.
 */
export function useFoundDocs(
  query: string,
  spaceId: string | undefined,
  onSearchDocs: (query: string) => Promise<DocSearchResult[]>,
): DocSearchResult[] | undefined {
  const found = useNewestReply(
    query.trim() ? `${spaceId} ${query}` : undefined,
    () => onSearchDocs(query).catch(() => undefined),
    { keepLast: true },
  )
  return useMemo(() => found?.filter(({ doc }) => !spaceId || doc.spaceId === spaceId), [found, spaceId])
}

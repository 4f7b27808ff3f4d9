import type {
  ConfluenceDocument,
  DocSearchResult,
  DocSummary,
} from '../../../../shared/confluence/confluence'

interface SearchInput {
  docs: readonly DocSummary[]
  /** The documents whose bodies are at hand, by id. */
  documentsById: Readonly<Record<string, ConfluenceDocument | undefined>>
  query: string
}

const matchRank = { title: 0, space: 1, body: 2, none: 3 }

/** What the page can find by itself: documents by title, space and, once opened, by their text. */
export function searchDocs({ docs, documentsById, query }: SearchInput): DocSearchResult[] {
  const needle = query.trim().toLowerCase()
  if (!needle) return docs.map(doc => ({ doc, match: 'none' }))
  const holds = (text: string | undefined) => text?.toLowerCase().includes(needle)
  const matchOf = (doc: DocSummary): DocSearchResult['match'] => {
    if (holds(doc.title)) return 'title'
    if (holds(doc.spaceId)) return 'space'
    return holds(documentsById[doc.id]?.body.body) ? 'body' : 'none'
  }
  return docs
    .map(doc => ({ doc, match: matchOf(doc) }))
    .filter(({ match }) => match !== 'none')
    .sort((a, b) => matchRank[a.match] - matchRank[b.match] || a.doc.title.localeCompare(b.doc.title))
}

import type { ConfluenceDocument } from '../../../shared/confluence/confluence'
import { statement } from '../database'
import { containsPattern, matchEveryWord } from '../searchTerms'
import { type DocumentRow, docsOf, rowToDocument, SELECT_DOCUMENTS } from './confluenceDocs'

export interface ConfluenceSearchResult {
  doc: ConfluenceDocument
  match: 'title' | 'space' | 'body'
}

/** A page that is called like the query comes first, then those whose titles begin with it. */
const BY_TITLE = `
  CASE WHEN lower(title) = lower(@name) THEN 0
       WHEN lower(substr(title, 1, length(@name))) = lower(@name) THEN 1 ELSE 2 END`

/**
 * Best match first; when the words are nowhere found together, the newest pages that hold the query as it stands.
 * Without a connection, the pages of all are searched.
 */
export function searchConfluenceDocsFromDb(
  connectionId: string | undefined,
  query: string,
  limit = 25,
  spaceId?: string,
): ConfluenceSearchResult[] {
  const match = matchEveryWord(query)
  if (!match) return []
  const scope = `${docsOf(connectionId)} AND (@spaceId IS NULL OR space_id = @spaceId)`
  const name = query.trim()
  const values = { connectionId, spaceId: spaceId ?? null, name, limit }
  const matching = statement<DocumentRow>(`
    ${SELECT_DOCUMENTS}
    JOIN (SELECT rowid AS found, rank FROM confluence_docs_fts WHERE confluence_docs_fts MATCH @match)
      ON confluence_docs.rowid = found
    WHERE ${scope} ORDER BY ${BY_TITLE}, rank LIMIT @limit`)
  let rows = matching.all({ ...values, match })
  if (!rows.length) {
    const containing = statement<DocumentRow>(`
      ${SELECT_DOCUMENTS}
      WHERE ${scope} AND (title LIKE @pattern OR space_id LIKE @pattern OR body_md LIKE @pattern)
      ORDER BY ${BY_TITLE}, updated_at DESC LIMIT @limit`)
    rows = containing.all({ ...values, pattern: containsPattern(query) })
  }
  const needle = name.toLowerCase()
  return rows.map(row => ({ doc: rowToDocument(row), match: matchedPart(row, needle) }))
}

/** The words of a query can stand apart; then the body is the likeliest place. */
function matchedPart({ title, spaceId, body }: DocumentRow, needle: string): ConfluenceSearchResult['match'] {
  if (title.toLowerCase().includes(needle)) return 'title'
  if (spaceId.toLowerCase().includes(needle)) return 'space'
  return body ? 'body' : 'title'
}

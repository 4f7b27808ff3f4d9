import {
  type ConfluenceDocument,
  type DocSummary,
  LISTED_DOCS_OF_SPACE,
} from '../../../shared/confluence/confluence'
import { inTransaction, statement, writeAll } from '../database'
import { listMissingExternalRows } from '../missingRows'

interface DocSummaryRow {
  id: string
  providerId: string
  externalId: string
  url: string
  title: string
  spaceId: string
  updatedAt: string
  bodyCached: 0 | 1
}

export interface DocumentRow extends DocSummaryRow {
  body: string | null
  version: number | null
}

const SUMMARY_COLUMNS = `
  id, provider_id AS providerId, external_id AS externalId, url, title, space_id AS spaceId,
  updated_at AS updatedAt, coalesce(octet_length(body_md), 0) > 0 AS bodyCached`

const SELECT_SUMMARIES = `SELECT ${SUMMARY_COLUMNS} FROM confluence_docs`

export const SELECT_DOCUMENTS = `SELECT ${SUMMARY_COLUMNS}, body_md AS body, version FROM confluence_docs`

function rowToDocSummary(row: DocSummaryRow): DocSummary {
  const { id, providerId, externalId, url, title, spaceId, updatedAt, bodyCached } = row
  const source = { providerId, externalId, url }
  return { id, source, title, spaceId, updatedAt, bodyCached: bodyCached === 1 }
}

export function rowToDocument(row: DocumentRow): ConfluenceDocument {
  const body = { format: 'markdown' as const, body: row.body ?? '' }
  return { ...rowToDocSummary(row), body, version: row.version ?? 0 }
}

const UPSERT_SUMMARY = `
  INSERT INTO confluence_docs (id, connection_id, provider_id, external_id, url, title, space_id, updated_at)
  VALUES (@id, @connectionId, @providerId, @externalId, @url, @title, @spaceId, @updatedAt)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    url = excluded.url, title = excluded.title, space_id = excluded.space_id, updated_at = excluded.updated_at`

/** A cached body stays, even when the page has changed since. */
export function upsertConfluenceDocs(connectionId: string, docs: readonly DocSummary[]): void {
  writeAll(
    UPSERT_SUMMARY,
    docs.map(doc => summaryValues(connectionId, doc)),
  )
}

/**
 * The format of the markdown that pages are turned into. When it changes, all pages are read again, a few at a time,
 * and each keeps its text until then.
 */
const BODY_FORMAT = 1

const UPDATE_BODY = `
  UPDATE confluence_docs SET body_md = @body, version = @version, body_format = ${BODY_FORMAT}
  WHERE connection_id = @connectionId AND external_id = @externalId`

export function upsertConfluenceDocument(connectionId: string, document: ConfluenceDocument): void {
  const { externalId } = document.source
  inTransaction(() => {
    upsertConfluenceDocs(connectionId, [document])
    statement(UPDATE_BODY).run({
      connectionId,
      externalId,
      body: document.body.body,
      version: document.version,
    })
  })
}

/**
 * Marks the text of a page that Confluence doesn't show as complete: until the page changes, there is no more of it
 * than what is here.
 */
export function settleConfluenceDocBody(docId: string): void {
  const settle = `UPDATE confluence_docs SET body_md = coalesce(body_md, ''), body_format = ${BODY_FORMAT}`
  statement(`${settle} WHERE id = ?`).run(docId)
}

function summaryValues(connectionId: string, { id, source, title, spaceId, updatedAt }: DocSummary) {
  return { connectionId, id, ...source, title, spaceId, updatedAt }
}

/** Newest first; without a connection, the documents of all. */
export function listConfluenceDocsFromDb(connectionId?: string, limit = 25): DocSummary[] {
  return statement<DocSummaryRow>(`${SELECT_SUMMARIES} ${newestOf(connectionId)}`)
    .all({ connectionId, limit })
    .map(rowToDocSummary)
}

const NEWEST_OF_EACH_SPACE = `
  ${SELECT_SUMMARIES} WHERE rowid IN (
    SELECT doc FROM (
      SELECT rowid AS doc, row_number() OVER (PARTITION BY space_id ORDER BY updated_at DESC) AS place
      FROM confluence_docs WHERE connection_id = ?)
    WHERE place <= ${LISTED_DOCS_OF_SPACE})
  ORDER BY updated_at DESC`

/**
 * The newest documents of each space, newest first. Of the newest of all, a busy space would leave no room for others.
 */
export function listNewestDocsOfEachSpace(connectionId: string): DocSummary[] {
  return statement<DocSummaryRow>(NEWEST_OF_EACH_SPACE).all(connectionId).map(rowToDocSummary)
}

export function listConfluenceDocumentsFromDb(connectionId?: string, limit = 100): ConfluenceDocument[] {
  return statement<DocumentRow>(`${SELECT_DOCUMENTS} ${newestOf(connectionId)}`)
    .all({ connectionId, limit })
    .map(rowToDocument)
}

const OUTDATED = `body_md IS NOT NULL AND body_format IS NOT ${BODY_FORMAT}`

/**
 * The documents without a text, then those whose text is in an earlier format, each newest first. Without `spaceKeys`,
 * those of all spaces.
 */
export function listConfluenceDocsMissingBodies(
  connectionId: string | undefined,
  limit: number,
  spaceKeys?: readonly string[],
): DocSummary[] {
  const ofSpaces = spaceKeys ? 'space_id IN (SELECT value FROM json_each(@spaceKeys))' : 'TRUE'
  const list = (condition: string, limit: number) =>
    statement<DocSummaryRow>(`${SELECT_SUMMARIES} ${newestOf(connectionId, `${condition} AND ${ofSpaces}`)}`)
      .all({ connectionId, limit, spaceKeys: JSON.stringify(spaceKeys) })
      .map(rowToDocSummary)
  const missing = list('body_md IS NULL', limit)
  return [...missing, ...list(OUTDATED, limit - missing.length)]
}

export function getConfluenceDocumentFromDb(docId: string): ConfluenceDocument | undefined {
  const row = statement<DocumentRow>(`${SELECT_DOCUMENTS} WHERE id = ?`).get(docId)
  return row && rowToDocument(row)
}

interface DocBodyState {
  updatedAt: string
  /** True for an empty body, too. */
  hasBody: boolean
}

const BODY_STATES = `
  SELECT id, updated_at AS updatedAt, body_md IS NOT NULL AS hasBody
  FROM confluence_docs WHERE id IN (SELECT value FROM json_each(?))`

export function listConfluenceDocBodyStates(docIds: readonly string[]): Map<string, DocBodyState> {
  const rows = statement<{ id: string; updatedAt: string; hasBody: 0 | 1 }>(BODY_STATES).all(
    JSON.stringify(docIds),
  )
  return new Map(rows.map(({ id, updatedAt, hasBody }) => [id, { updatedAt, hasBody: hasBody === 1 }]))
}

export interface ConfluenceSearchCoverage {
  totalDocs: number
  bodiesIndexed: number
}

export function getConfluenceSearchCoverage(connectionId?: string): ConfluenceSearchCoverage {
  return statement<ConfluenceSearchCoverage>(`
    SELECT count(*) AS totalDocs, count(*) FILTER (WHERE body_md IS NOT NULL) AS bodiesIndexed
    FROM confluence_docs WHERE ${docsOf(connectionId)}`).get({ connectionId })!
}

/** Clears all texts when they are to be stored in a new format. Each of them is then fetched again. */
export function clearConfluenceDocBodies(connectionId: string): number {
  return statement('UPDATE confluence_docs SET body_md = NULL WHERE connection_id = ?').run(connectionId)
    .changes
}

/** Clears the texts of pages that have changed since they were stored. */
export function dropConfluenceDocBodies(docIds: readonly string[]): void {
  const drop = statement(`
    UPDATE confluence_docs SET body_md = NULL
    WHERE id IN (SELECT value FROM json_each(?)) AND body_md IS NOT NULL`)
  drop.run(JSON.stringify(docIds))
}

/** Deletes pages that are gone from Confluence. One that comes back is stored again when all pages are listed. */
export function deleteConfluenceDocs(docIds: readonly string[]): void {
  const remove = statement('DELETE FROM confluence_docs WHERE id IN (SELECT value FROM json_each(?))')
  remove.run(JSON.stringify(docIds))
}

const DOC_IDS = 'SELECT id, external_id FROM confluence_docs WHERE connection_id = ?'

/** The stored documents whose ids are missing among those that Confluence listed. */
export function listUnlistedConfluenceDocs(
  connectionId: string,
  listedExternalIds: ReadonlySet<string>,
): { id: string; external_id: string }[] {
  return listMissingExternalRows(DOC_IDS, listedExternalIds, connectionId)
}

/** The condition is written out only where it narrows the list, so that an index can serve it. */
export function docsOf(connectionId: string | undefined): string {
  return connectionId === undefined ? 'TRUE' : 'connection_id = @connectionId'
}

function newestOf(connectionId: string | undefined, condition = 'TRUE'): string {
  return `WHERE ${docsOf(connectionId)} AND ${condition} ORDER BY updated_at DESC LIMIT @limit`
}

import type { Database } from 'better-sqlite3'
import { tableExists } from './schema/columns'

interface FullTextIndex {
  content: string
  columns: string[]
}

const TICKETS = { content: 'tickets', columns: ['key', 'title', 'description_md', 'labels_json'] }
const DOCS = { content: 'confluence_docs', columns: ['title', 'space_id', 'body_md'] }
const COMMITS = { content: 'git_commits', columns: ['title', 'message', 'author_name'] }

/** The triggers that note changes for as long as the file is open. SQLite keeps their text without the word "TEMP". */
const WATCHING_TRIGGERS = `SELECT name, sql FROM temp.sqlite_schema WHERE type = 'trigger' AND tbl_name = ?`

/**
 * Deletes all rows of a table, and all words of its index if it has one. Row by row, that of 100,000 commits would take
 * seconds, for which everybody waits. SQLite goes through the rows if any trigger would have to be told of them.
 */
export function emptyTable(database: Database, table: string): void {
  const index = [TICKETS, DOCS, COMMITS].find(({ content }) => content === table)
  if (index) {
    dropTriggers(database, index)
    database.exec(`INSERT INTO ${table}_fts (${table}_fts) VALUES ('delete-all')`)
  }
  const watching = database.prepare<[string], { name: string; sql: string }>(WATCHING_TRIGGERS).all(table)
  for (const { name } of watching) database.exec(`DROP TRIGGER temp.${name}`)
  database.exec(`DELETE FROM ${table}`)
  for (const { sql } of watching) database.exec(sql.replace('CREATE', 'CREATE TEMP'))
  if (index) ensureIndex(database, index)
}

export function ensureTicketsFtsTable(database: Database): void {
  ensureIndex(database, TICKETS)
}

export function ensureConfluenceDocsFtsTable(database: Database): void {
  ensureIndex(database, DOCS)
}

/** Earlier versions kept the commit texts a second time in the index. */
export function ensureGitCommitsFtsTable(database: Database): void {
  const stored = database
    .prepare<[], string>(`SELECT sql FROM sqlite_schema WHERE name = 'git_commits_fts'`)
    .pluck()
    .get()
  if (stored && !stored.includes(`content='git_commits'`)) dropIndex(database, COMMITS)
  ensureIndex(database, COMMITS)
}

function ensureIndex(database: Database, { content, columns }: FullTextIndex): void {
  const index = `${content}_fts`
  const names = columns.join(', ')
  const add = `INSERT INTO ${index} (rowid, ${names}) VALUES (new.rowid, ${prefixed('new', columns)});`
  const remove = `INSERT INTO ${index} (${index}, rowid, ${names})
      VALUES ('delete', old.rowid, ${prefixed('old', columns)});`
  // Most updates come from a sync that brings the same texts again.
  const changed = columns.map(column => `old.${column} IS NOT new.${column}`).join(' OR ')
  const existed = tableExists(database, index)
  database.exec(`
    CREATE VIRTUAL TABLE IF NOT EXISTS ${index}
      USING fts5(${names}, content='${content}', tokenize='porter unicode61');
    CREATE TRIGGER IF NOT EXISTS ${index}_ai AFTER INSERT ON ${content} BEGIN ${add} END;
    CREATE TRIGGER IF NOT EXISTS ${index}_ad AFTER DELETE ON ${content} BEGIN ${remove} END;
    CREATE TRIGGER IF NOT EXISTS ${index}_au AFTER UPDATE ON ${content} WHEN ${changed}
      BEGIN ${remove} ${add} END;
  `)
  if (!existed) database.exec(`INSERT INTO ${index} (${index}) VALUES ('rebuild')`)
}

/** The triggers go too: those of a self-contained index damage one that reads its texts from the table. */
function dropIndex(database: Database, index: FullTextIndex): void {
  dropTriggers(database, index)
  database.exec(`DROP TABLE ${index.content}_fts`)
}

function dropTriggers(database: Database, { content }: FullTextIndex): void {
  for (const trigger of ['ai', 'ad', 'au']) database.exec(`DROP TRIGGER IF EXISTS ${content}_fts_${trigger}`)
}

function prefixed(row: string, columns: string[]): string {
  return columns.map(column => `${row}.${column}`).join(', ')
}

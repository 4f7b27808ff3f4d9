import { chmodSync, mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { dataFolder } from '../../platform/folders'
import { migrate } from './migrate'

export type Db = Database.Database

let handle: Db | undefined
let statements = new Map<string, Database.Statement>()

/**
 * The one handle of the process. It is kept before the schema steps run, so a step that fails is reported once;
 * the next start takes the steps up again.
 */
export function getDb(): Db {
  if (handle) return handle
  const file = databaseFile()
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  // A second copy of the application may be writing to the same file.
  handle = new Database(file, { timeout: 10_000 })
  keepFromOthers(file)
  // Otherwise the texts of a workspace that was deleted would stay legible in the file.
  handle.pragma('secure_delete = ON')
  handle.pragma('journal_mode = WAL')
  handle.pragma('foreign_keys = ON')
  handle.pragma('synchronous = NORMAL')
  handle.pragma('cache_size = -128000')
  handle.pragma('journal_size_limit = 64000000')
  migrate(handle)
  return handle
}

export function databaseFile(): string {
  return join(dataFolder(), 'quartzmill.sqlite')
}

/** SQLite gives the files that it puts beside this one the same permissions. */
function keepFromOthers(file: string): void {
  try {
    chmodSync(file, 0o600)
  } catch {
    // Memory sticks and network folders may know no permissions.
  }
}

/** The application keeps its handle until it ends. */
export function closeDb(): void {
  handle?.close()
  handle = undefined
  statements = new Map()
}

/**
 * A prepared statement, kept for the next call with the same text. So the text should not vary with the values:
 * for a list write `IN (SELECT value FROM json_each(?))` and bind the list as JSON.
 */
export function statement<Row = unknown, Values extends unknown[] = unknown[]>(
  sql: string,
): Database.Statement<Values, Row> {
  const database = getDb()
  let prepared = statements.get(sql)
  if (!prepared) {
    prepared = database.prepare(sql)
    statements.set(sql, prepared)
  }
  return prepared as Database.Statement<Values, Row>
}

/** Everything that `work` writes lands, or nothing does. Inside another transaction it is a savepoint. */
export function inTransaction<Result>(work: () => Result): Result {
  // Taking the write lock first lets the time-out apply; a read that turns into a write would fail at once.
  return getDb().transaction(work).immediate()
}

/**
 * Reads many small things at once: alone, each would lock the file and release it, which takes longer than reading a
 * row.
 */
export function inOneReading<Result>(read: () => Result): Result {
  return getDb().transaction(read).deferred()
}

/** Runs one statement for every row, in one transaction. */
export function writeAll(sql: string, rows: Iterable<unknown>): void {
  const prepared = statement(sql)
  inTransaction(() => {
    for (const row of rows) prepared.run(row)
  })
}

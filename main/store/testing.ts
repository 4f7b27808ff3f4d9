import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll } from 'vitest'
import { closeDb, type Db, getDb } from './database'

let folder: string | undefined
/** What the first new file held: starting from it saves the next ones nine tenths of the time. */
let newFile: Buffer | undefined

/**
 * Opens the store on a new file in a data folder of its own, and forgets the one before. `prepare` writes what an
 * earlier version left there, before the application first opens the file.
 */
export function openTestStore(prepare?: (database: Db) => void): Db {
  removeTestStore()
  folder = mkdtempSync(join(tmpdir(), 'quartzmill-store-'))
  process.env.QUARTZMILL_DATA_FOLDER = folder
  const file = join(folder, 'quartzmill.sqlite')
  if (prepare) {
    const earlier = new Database(file)
    prepare(earlier)
    earlier.close()
    return getDb()
  }
  if (newFile) writeFileSync(file, newFile)
  const database = getDb()
  newFile ??= database.serialize()
  return database
}

/** Opens the same file again, as the next start of the application does. */
export function reopenTestStore(): Db {
  closeDb()
  return getDb()
}

/** Throws when the file is damaged or a full-text index has fallen out of step with its table. */
export function checkTestStore(): void {
  const database = getDb()
  const found = database.pragma('integrity_check', { simple: true })
  if (found !== 'ok') throw new Error(String(found))
  for (const index of ['tickets_fts', 'confluence_docs_fts', 'git_commits_fts'])
    database.exec(`INSERT INTO ${index} (${index}, rank) VALUES ('integrity-check', 1)`)
}

function removeTestStore(): void {
  closeDb()
  if (folder) rmSync(folder, { recursive: true, force: true })
  folder = undefined
}

afterAll(removeTestStore)

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll } from 'vitest'
import { closeDb, type Db, getDb } from './database'

let folder: string | undefined

/**
 * Opens the store on a new file in a data folder of its own, and forgets the one before. `prepare` writes what an
 * earlier version left there, before the application first opens the file.
 */
export function openTestStore(prepare?: (database: Db) => void): Db {
  removeTestStore()
  folder = mkdtempSync(join(tmpdir(), 'quartzmill-store-'))
  process.env.QUARTZMILL_DATA_FOLDER = folder
  if (prepare) {
    const database = new Database(join(folder, 'quartzmill.sqlite'))
    prepare(database)
    database.close()
  }
  return getDb()
}

/** Opens the same file again, as the next start of the application does. */
export function reopenTestStore(): Db {
  closeDb()
  return getDb()
}

function removeTestStore(): void {
  closeDb()
  if (folder) rmSync(folder, { recursive: true, force: true })
  folder = undefined
}

afterAll(removeTestStore)

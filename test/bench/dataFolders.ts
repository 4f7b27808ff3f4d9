import { copyFileSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { closeDb, type Db, getDb } from '../../main/store/database'
import { fillStore } from './fillStore'

const FILE = 'quartzmill.sqlite'

let folders: string | undefined
let filled: string | undefined
let count = 0

/** A data folder without a store; all of them go when the process ends. */
export function newDataFolder(): string {
  if (!folders) {
    const all = mkdtempSync(join(tmpdir(), 'quartzmill-bench-'))
    process.on('exit', () => {
      closeDb()
      rmSync(all, { recursive: true, force: true, maxRetries: 5 })
    })
    folders = all
  }
  count += 1
  const folder = join(folders, String(count))
  mkdirSync(folder)
  return folder
}

/** A data folder with a few years of a busy company's work. */
export function filledDataFolder(): string {
  if (!filled) {
    const folder = newDataFolder()
    fillStore(openStoreIn(folder))
    closeDb()
    filled = folder
  }
  const folder = newDataFolder()
  copyFileSync(join(filled, FILE), join(folder, FILE))
  return folder
}

/** Opens the store of that folder, and closes the one before. */
export function openStoreIn(folder: string): Db {
  closeDb()
  process.env.QUARTZMILL_DATA_FOLDER = folder
  return getDb()
}

import { mkdtempSync, rmdirSync, statfsSync } from 'node:fs'
import { join } from 'node:path'
import { dataFolder } from '../../platform/folders'
import { databaseFile } from './database'

/** SQLite needs some room beside the file to work at all. */
const LEAST_ROOM = 1_000_000

/** A failure of the database or its disk in words that help, any other as it is. */
export function explainStoreFailure(failure: unknown): unknown {
  const code = failure instanceof Error && 'code' in failure ? String(failure.code) : ''
  const isCalledDamaged = code === 'SQLITE_NOTADB' || code.startsWith('SQLITE_CORRUPT')
  // SQLite says the same of a sound file that a failing disk doesn't read.
  const isDiskFailing = isCalledDamaged && refusesToWrite()
  if (isCalledDamaged && !isDiskFailing)
    return new Error(
      `The file ${databaseFile()} is damaged. Close QuartzMill, move the file to another place, start again and connect your services: what came from them comes back. Don't delete the file: your workspaces, teams and conversations are in it alone.`,
      { cause: failure },
    )
  if (code === 'ENOSPC' || code === 'SQLITE_FULL' || (/^SQLITE_(IOERR|CANTOPEN)/.test(code) && !hasRoom()))
    return new Error('The disk is full.', { cause: failure })
  if (isDiskFailing || /^SQLITE_(READONLY|IOERR)/.test(code))
    return new Error(
      `QuartzMill can't write to ${dataFolder()}. The disk is read-only or failing: check it, then start QuartzMill again.`,
      { cause: failure },
    )
  if (code.startsWith('SQLITE_BUSY'))
    return new Error("Another program is using QuartzMill's data. Try again in a moment.", { cause: failure })
  return failure
}

function hasRoom(): boolean {
  try {
    const { bavail, bsize } = statfsSync(dataFolder())
    return bavail * bsize >= LEAST_ROOM
  } catch {
    return true
  }
}

function refusesToWrite(): boolean {
  try {
    rmdirSync(mkdtempSync(join(dataFolder(), 'probe-')))
    return false
  } catch (error) {
    return ['EIO', 'EROFS'].includes((error as NodeJS.ErrnoException).code ?? '')
  }
}

import { randomUUID } from 'node:crypto'
import { chmodSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { dataFolder } from '../../../platform/folders'
import { canProtectText, protectText, unprotectText } from '../../../platform/textProtection'
import { inTransaction } from '../../store/database'
import { EncryptedSessionStore } from './EncryptedSessionStore'

const OWNER_ONLY = 0o600

export const sessionFile = () => join(dataFolder(), 'quartzmill-cloud-session.bin')

export function createPlatformSessionStore(file = sessionFile()): EncryptedSessionStore {
  return new EncryptedSessionStore({
    // Copies of the application that start together make a key one after the other, so that all have the same.
    persistent: inTransaction(canProtectText),
    encrypt: protectText,
    decrypt: unprotectText,
    read: () => readSessionFile(file),
    write: bytes => replaceSessionFile(file, bytes),
    remove: () => rmSync(file, { force: true }),
  })
}

function readSessionFile(file: string): Buffer | undefined {
  try {
    return readFileSync(file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

/** Writes another file and gives it the name of this one, so that nobody ever reads half of it. */
function replaceSessionFile(file: string, bytes: Buffer): void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  const written = `${file}.${randomUUID()}.tmp`
  try {
    writeFileSync(written, bytes, { mode: OWNER_ONLY })
    renameSync(written, file)
  } catch (error) {
    rmSync(written, { force: true })
    throw error
  }
  chmodSync(file, OWNER_ONLY)
}

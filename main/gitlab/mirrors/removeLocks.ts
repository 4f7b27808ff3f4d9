import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Removes the locks of a mirror that are at least `age` milliseconds old. Git leaves them behind when it is ended, and
 * refuses to work wherever it finds one.
 */
export async function removeLocks(mirrorPath: string, age = 0): Promise<void> {
  // With their types, linked folders aren't entered: they may lead out of the mirror, to a "yarn.lock" of the user's.
  const entries = await readdir(mirrorPath, { recursive: true, withFileTypes: true }).catch(() => [])
  const locks = entries.filter(entry => entry.isFile() && entry.name.endsWith('.lock'))
  for (const { parentPath, name } of locks) {
    const lock = join(parentPath, name)
    // Git will complain about a lock that can't be removed.
    const made = await stat(lock).catch(() => undefined)
    if (made && Date.now() - made.mtimeMs >= age) await rm(lock, { force: true }).catch(() => {})
  }
}

import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Removes the locks of a mirror that are at least `age` milliseconds old. Git leaves them behind when it is ended, and
 * refuses to work wherever it finds one.
 */
export async function removeLocks(mirrorPath: string, age = 0): Promise<void> {
  const names = await readdir(mirrorPath, { recursive: true }).catch(() => [])
  for (const name of names.filter(file => file.endsWith('.lock'))) {
    const lock = join(mirrorPath, name)
    // Git will complain about a lock that can't be removed.
    const made = await stat(lock).catch(() => undefined)
    if (made && Date.now() - made.mtimeMs >= age) await rm(lock, { force: true }).catch(() => {})
  }
}

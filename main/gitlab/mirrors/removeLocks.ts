import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Git that was ended leaves its locks behind, and refuses to work wherever it finds one. Only those go that are at least
 * `age` milliseconds old.
 */
export async function removeLocks(mirrorPath: string, age = 0): Promise<void> {
  const names = await readdir(mirrorPath, { recursive: true }).catch(() => [])
  for (const name of names.filter(file => file.endsWith('.lock'))) {
    const lock = join(mirrorPath, name)
    // One that can't be removed shows in what git says.
    const made = await stat(lock).catch(() => undefined)
    if (made && Date.now() - made.mtimeMs >= age) await rm(lock, { force: true }).catch(() => {})
  }
}

import { randomUUID } from 'node:crypto'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { sleep } from '../../http/sleep'

const REMOVE = { recursive: true, force: true, maxRetries: 3 }

/**
 * Lets `clone` fill a new folder beside the mirror's, which then takes the mirror's place. A git that outlives a killed
 * application deletes its folder in the end, and that must not be the one of a clone that was made meanwhile.
 */
export async function cloneBeside(
  mirrorPath: string,
  clone: (folder: string) => Promise<void>,
): Promise<void> {
  const parent = dirname(mirrorPath)
  const prefix = `${basename(mirrorPath)}.`
  await mkdir(parent, { recursive: true, mode: 0o700 })
  // A folder that such a git still writes to can't be removed yet. The next clone will do it.
  for (const name of await readdir(parent))
    if (name.startsWith(prefix)) await rm(join(parent, name), REMOVE).catch(() => {})
  const beside = join(parent, prefix + randomUUID())
  try {
    await clone(beside)
    await rm(mirrorPath, REMOVE)
    await moveFolder(beside, mirrorPath)
  } finally {
    await rm(beside, REMOVE).catch(() => {})
  }
}

const MOVE_TRIES = 20
const MOVE_PAUSE_MS = 250

/** On Windows a folder can't be moved while a virus scanner reads in it. */
async function moveFolder(from: string, to: string): Promise<void> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (process.platform !== 'win32' || tries === MOVE_TRIES) throw error
      await sleep(MOVE_PAUSE_MS)
    }
  }
}

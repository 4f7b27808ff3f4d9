import { rm } from 'node:fs/promises'
import { resolve, sep } from 'node:path'
import { dataFolder } from '../../../platform'
import { logMain, summarizeError } from '../../log'

/** Deletes recordings and pictures that no record names any more; nothing outside of the application's own folder. */
export async function removeFiles(paths: readonly string[]): Promise<void> {
  const own = resolve(dataFolder()) + sep
  for (const path of paths.filter(path => resolve(path).startsWith(own))) {
    try {
      await rm(path, { force: true })
    } catch (error) {
      logMain('warn', 'files', 'A file that nobody needs is still on disk', { error: summarizeError(error) })
    }
  }
}

import { rm } from 'node:fs/promises'
import { logMain, summarizeError } from '../../log'
import { ownFile } from '../../store/ownFile'

/** Deletes recordings, pictures and clips, given as they were stored; nothing outside of the application's own folder. */
export async function removeFiles(paths: readonly string[]): Promise<void> {
  for (const path of paths) {
    try {
      await rm(ownFile(path), { force: true })
    } catch (error) {
      logMain('warn', 'files', 'A file that nobody needs is still on disk', { error: summarizeError(error) })
    }
  }
}

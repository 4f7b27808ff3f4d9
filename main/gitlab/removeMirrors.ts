import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { dataFolder } from '../../platform'

/** Deletes the local copies of the repositories that were read through a connection. */
export async function removeMirrors(connectionId: string): Promise<void> {
  const folder = join(dataFolder(), 'git-mirrors', connectionId)
  await rm(folder, { recursive: true, force: true, maxRetries: 3 })
}

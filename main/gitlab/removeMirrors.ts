import { rm } from 'node:fs/promises'
import { mirrorsFolder } from './mirrors/mirrorFolder'
import { endMirrorJobs } from './mirrors/mirrorJobs'

/** Deletes the local copies of the repositories that were read through a connection. */
export async function removeMirrors(connectionId: string): Promise<void> {
  await endMirrorJobs(connectionId)
  await rm(mirrorsFolder(connectionId), { recursive: true, force: true, maxRetries: 3 })
}

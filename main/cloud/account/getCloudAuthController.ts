import { existsSync } from 'node:fs'
import { keyAnswered } from '../../../platform/keyQuestion'
import { openAddress } from '../../../platform/system/openAddress'
import { sleep } from '../../http/sleep'
import { CloudAuthController } from './CloudAuthController'
import { createPlatformSessionStore, sessionFile } from './createPlatformSessionStore'

let controller: CloudAuthController | undefined

/** The one account of this desktop. */
export function getCloudAuthController(): CloudAuthController {
  controller ??= new CloudAuthController({
    sessionStore: createPlatformSessionStore(),
    openExternal: openAddress,
    sleep,
    now: Date.now,
  })
  return controller
}

/** The account as soon as the key to its session is known: before, an open session would look like a lost one. */
export async function openCloudAccount(): Promise<CloudAuthController> {
  await keyAnswered()
  return getCloudAuthController()
}

/** Whether there is anything to restore. The system's key store is left alone, since most people have no account. */
export function hasCloudSession(): boolean {
  return controller !== undefined || existsSync(sessionFile())
}

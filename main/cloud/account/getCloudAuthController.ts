import { openAddress } from '../../../platform/system/openAddress'
import { sleep } from '../../http/sleep'
import { CloudAuthController } from './CloudAuthController'
import { createPlatformSessionStore } from './createPlatformSessionStore'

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

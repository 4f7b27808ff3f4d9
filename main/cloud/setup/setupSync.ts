import {
  type CloudSetupSyncStatus,
  type CloudSyncConflictResolution,
  type CloudWorkspaceAdoption,
  emptyCloudSetup,
} from '../../../shared/cloud/cloudSetupSync'
import { getCloudAuthController, openCloudAccount } from '../account/getCloudAuthController'
import { CloudSetupSyncClient } from './CloudSetupSyncClient'
import type { SetupRequest } from './readCloudWorkspaces'
import { SyncResponseError } from './SyncResponseError'

let runtime: CloudSetupSyncClient | undefined
let isListening = false

export function getCloudSetupSyncStatus(): Promise<CloudSetupSyncStatus> {
  return withClient(client => client.status())
}

export function syncCloudSetupNow(): Promise<CloudSetupSyncStatus> {
  return withClient(client => client.syncNow())
}

export function adoptCloudSetupWorkspace(input: CloudWorkspaceAdoption): Promise<CloudSetupSyncStatus> {
  return withClient(client => client.adoptWorkspace(input))
}

export function resolveCloudSetupConflict(input: CloudSyncConflictResolution): Promise<CloudSetupSyncStatus> {
  return withClient(client => client.resolveConflict(input))
}

/** Said where the account would look as if it had no workspaces: somebody might create them there a second time. */
const UNLISTED = "QuartzMill Cloud can't list the account's workspaces at the moment."

/** Does the work and gives the status after it, with the account's workspaces. Without an account, nothing is done. */
async function withClient(
  work: (client: CloudSetupSyncClient) => CloudSetupSyncStatus | Promise<CloudSetupSyncStatus>,
): Promise<CloudSetupSyncStatus> {
  if (process.env.QUARTZMILL_FEATURE_SETUP_SYNC_V2 === 'false')
    return {
      status: 'disabled',
      ...emptyCloudSetup,
      message: 'Cloud setup sync is disabled for this desktop.',
    }
  const client = await findClient()
  if (!client) return { status: 'signed_out', ...emptyCloudSetup }
  const status = await work(client)
  if (status.status === 'signed_out') return status
  const isListed = await client.readInventory()
  if (client !== runtime) return status
  const listed = client.status()
  return isListed || listed.message ? listed : { ...listed, message: UNLISTED }
}

/** The client of the device that is signed in, or was when the cloud was last reached. */
async function findClient(): Promise<CloudSetupSyncClient | undefined> {
  const controller = await openCloudAccount()
  const known = controller.state()
  // Right after a sign-in it isn't known yet whose account it is.
  const isKnown = known.status === 'signed_in' && known.device && known.user
  const { status, device } = isKnown ? known : await controller.restore()
  if (!device || (status !== 'signed_in' && status !== 'offline')) return undefined
  if (!isListening)
    controller.onSessionEnd(() => {
      runtime = undefined
    })
  isListening = true
  if (runtime?.deviceId !== device.id) runtime = openClient(device.id)
  return runtime
}

/**
 * A client whose requests fail once its session has ended: they would go out in the name of whoever signs in next, and
 * an answer that comes late would bring the earlier account's workspaces.
 */
function openClient(deviceId: string): CloudSetupSyncClient {
  const requireSession = () => {
    if (client !== runtime) throw new SyncResponseError('unauthorized', 'This session has ended.')
  }
  const request: SetupRequest = async (path, init) => {
    requireSession()
    const reply = await getCloudAuthController()
      .request(path, init)
      .catch(error => {
        requireSession()
        throw error
      })
    // A refusal ends the session, and says why.
    if (reply.status !== 401) requireSession()
    return reply
  }
  const readUserId = () => getCloudAuthController().state().user?.id
  const client = new CloudSetupSyncClient(deviceId, request, readUserId)
  return client
}

/*
 * Answers the requests about the cloud account, the connections adopted from it and the syncing of
 * a workspace's setup. The four auth handlers first wait for `openCloudAccount` and then call the
 * controller it yields. Adoption is bound to the active workspace, and the setup requests go
 * directly to the sync functions.
 */
import { openAddress } from '../../../../platform'
import type { cloudRequests } from '../../../../shared/cloud/cloudAccount'
import { desktopDeviceIdentity } from '../../../cloud/account/desktopDeviceIdentity'
import { openCloudAccount } from '../../../cloud/account/getCloudAuthController'
import { quartzMillCloudUrl } from '../../../cloud/account/quartzMillCloudUrl'
import { managedServiceCapabilities } from '../../../cloud/managedSpeech'
import {
  adoptCloudSetupWorkspace,
  getCloudSetupSyncStatus,
  resolveCloudSetupConflict,
  syncCloudSetupNow,
} from '../../../cloud/setup/setupSync'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import {
  verifyAndAdoptCloudAtlassian,
  verifyAndAdoptCloudGitLab,
} from '../../connections/adoptCloudConnection'
import type { Handlers } from '../handler'

export const cloudHandlers: Handlers<typeof cloudRequests> = {
  // Opening the account is asynchronous and may reject, in which case the request fails before the
  // controller is called. The same holds for the three handlers below.
  cloudAuthState: async () => (await openCloudAccount()).restore(),
  // The device identity is built for each start, after the account has been opened.
  cloudAuthStart: async () => (await openCloudAccount()).start(desktopDeviceIdentity()),
  cloudAuthCancel: async () => (await openCloudAccount()).cancel(),
  cloudAuthSignOut: async () => (await openCloudAccount()).signOut(),
  cloudConnectionsOpen: () => openAddress(quartzMillCloudUrl('/connections')),
  // The workspace is read before the check begins, so a later switch does not change where the
  // connection is adopted.
  cloudAtlassianAdopt: () => verifyAndAdoptCloudAtlassian(getActiveWorkspaceId()),
  cloudGitLabAdopt: () => verifyAndAdoptCloudGitLab(getActiveWorkspaceId()),
  managedServicesCapabilities: managedServiceCapabilities,
  cloudSetupSyncStatus: getCloudSetupSyncStatus,
  cloudSetupSyncNow: syncCloudSetupNow,
  cloudSetupWorkspaceAdopt: adoptCloudSetupWorkspace,
  cloudSetupConflictResolve: resolveCloudSetupConflict,
}

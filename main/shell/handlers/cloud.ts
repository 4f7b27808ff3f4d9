/*
 * Answers the requests about the cloud account. Signing in and out goes through one auth
 * controller, fetched anew for each request, while adopting an Atlassian or GitLab connection
 * applies to the workspace that is active when the request comes in. The four setup-sync entries
 * refuse with a message.
 */
import { openAddress } from '../../../platform'
import { cloudRequests } from '../../../shared/cloudAccount'
import { desktopDeviceIdentity } from '../../cloud/account/desktopDeviceIdentity'
import { getCloudAuthController } from '../../cloud/account/getCloudAuthController'
import { quartzMillCloudUrl } from '../../cloud/account/quartzMillCloudUrl'
import { managedServiceCapabilities } from '../../cloud/managedSpeech'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { verifyAndAdoptCloudAtlassian, verifyAndAdoptCloudGitLab } from '../adoptCloudConnection'
import { type Handlers, notBuiltYet } from '../handler'

/**
 * Picked out by name and not by a rest pattern, so a new entry in the table fails to compile until
 * someone decides how it is answered.
 */
const { cloudSetupSyncStatus, cloudSetupSyncNow, cloudSetupWorkspaceAdopt, cloudSetupConflictResolve } =
  cloudRequests

export const cloudHandlers: Handlers<typeof cloudRequests> = {
  cloudAuthState: () => getCloudAuthController().restore(),
  cloudAuthStart: () => getCloudAuthController().start(desktopDeviceIdentity()),
  cloudAuthCancel: () => getCloudAuthController().cancel(),
  cloudAuthSignOut: () => getCloudAuthController().signOut(),
  cloudConnectionsOpen: () => openAddress(quartzMillCloudUrl('/connections')),
  cloudAtlassianAdopt: () => verifyAndAdoptCloudAtlassian(getActiveWorkspaceId()),
  cloudGitLabAdopt: () => verifyAndAdoptCloudGitLab(getActiveWorkspaceId()),
  managedServicesCapabilities: managedServiceCapabilities,
  ...notBuiltYet(
    { cloudSetupSyncStatus, cloudSetupSyncNow, cloudSetupWorkspaceAdopt, cloudSetupConflictResolve },
    'sync a workspace with QuartzMill Cloud',
  ),
}

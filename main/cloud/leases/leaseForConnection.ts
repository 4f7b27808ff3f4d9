import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { CloudProviderAccess, ReadCapability } from '../../http/providerAccess'
import { findConnectionByWorkspaceAndProviderFromDb } from '../../store/connections/connections'
import { getCloudLeaseClient } from './getCloudLeaseClient'

/** What a cloud-managed connection reads with. */
export async function leaseForConnection(
  workspaceId: string,
  capability: ReadCapability,
): Promise<CloudProviderAccess> {
  const providerId = capability === 'gitlab-read' ? 'gitlab' : 'jira'
  const connection = findConnectionByWorkspaceAndProviderFromDb(workspaceId, providerId)
  const lease = await (await getCloudLeaseClient()).access(workspaceId, capability)
  // Sites number their projects alike: those of another site would overwrite the mirrored ones.
  if (connection && !isLeaseFor(connection, lease)) {
    const provider = providerId === 'gitlab' ? 'GitLab' : 'Jira'
    throw new Error(
      `QuartzMill Cloud now assigns another ${provider} site to this workspace. Connect ${provider} again.`,
    )
  }
  return lease
}

/** The last part of a Jira lease's address names the site. */
export function siteIdOf({ apiBase }: CloudProviderAccess): string {
  const parts = new URL(apiBase).pathname.split('/').filter(part => part)
  return decodeURIComponent(parts.at(-1) ?? '')
}

/** Where people see the leased site. GitLab's API has the same address. */
export function siteAddressOf({ capability, apiBase, webBase }: CloudProviderAccess): string {
  return capability === 'gitlab-read' ? new URL(apiBase).origin : webBase.replace(/\/+$/, '')
}

export function isLeaseFor(
  { providerId, atlassianSiteId, baseUrl = '' }: ConnectionSummary,
  lease: CloudProviderAccess,
): boolean {
  if (providerId === 'jira' && atlassianSiteId && atlassianSiteId === siteIdOf(lease)) return true
  return URL.canParse(baseUrl) && new URL(baseUrl).origin === new URL(siteAddressOf(lease)).origin
}

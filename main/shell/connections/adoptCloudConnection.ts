/*
 * Moves a workspace's Jira or GitLab access to the cloud account. Each function renews a lease,
 * builds a connection from it and tries it against the provider; only after that does
 * adoptConnection take it over. A failure at an earlier step throws and leaves the workspace's
 * connection as it was.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { testJiraBearerAccess } from '../../atlassian/jira/jiraConnection'
import { getCloudLeaseClient } from '../../cloud/leases/getCloudLeaseClient'
import { cloudBindingId } from '../../cloud/leases/inventory'
import { siteAddressOf, siteIdOf } from '../../cloud/leases/leaseForConnection'
import { testGitLabBearerAccess } from '../../gitlab/connectGitLab'
import type { CloudProviderAccess } from '../../http/providerAccess'
import { adoptConnection } from './connectProvider'

/** Lets the workspace read Jira and Confluence through the cloud account, once that is known to work. */
export async function verifyAndAdoptCloudAtlassian(workspaceId: string): Promise<ConnectionSummary> {
  const lease = await (await getCloudLeaseClient()).renew(workspaceId, 'jira-read')
  const connection = {
    ...cloudConnection(lease, workspaceId, await cloudBindingId(workspaceId, 'jira-read')),
    providerId: 'jira',
    displayName: `Jira · ${new URL(lease.webBase).hostname}`,
    atlassianSiteId: siteIdOf(lease),
  }
  // The test has to come before the adoption, which may cost the workspace a token of its own that
  // works.
  await testJiraBearerAccess(connection, lease)
  return adoptConnection(connection)
}

export async function verifyAndAdoptCloudGitLab(workspaceId: string): Promise<ConnectionSummary> {
  const lease = await (await getCloudLeaseClient()).renew(workspaceId, 'gitlab-read')
  const connection = {
    ...cloudConnection(lease, workspaceId, await cloudBindingId(workspaceId, 'gitlab-read')),
    providerId: 'gitlab',
    displayName: `GitLab · ${new URL(lease.webBase).hostname}`,
  }
  await testGitLabBearerAccess(lease)
  return adoptConnection(connection)
}

/**
 * The cloud's id is used twice here. The two can differ once adopted, since a connection to the
 * same site keeps its earlier `id` while `cloudConnectionId` names the assignment.
 */
function cloudConnection(lease: CloudProviderAccess, workspaceId: string, bindingId: string) {
  return {
    id: bindingId,
    cloudConnectionId: bindingId,
    quartzmillWorkspaceId: workspaceId,
    baseUrl: siteAddressOf(lease),
    status: 'connected' as const,
    authMode: 'cloud' as const,
  }
}

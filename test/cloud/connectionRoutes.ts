/*
 * Tells a desktop which connections the account has, and lends it a short-lived token for one of
 * them. Both routes need a session with a device, and the token works because the connection's own
 * lend makes it known to the service.
 */
import { randomUUID } from 'node:crypto'
import type { Routes } from './cloud'
import { refuse } from './refusals'
import { requireDevice } from './sessions'

export const connectionRoutes: Routes = {
  'GET /api/v1/connections'(cloud, asked) {
    requireDevice(cloud, asked)
    // Drops lend, which is a function and no data for an answer.
    const connections = cloud.connections.map(({ lend, ...told }) => told)
    return { body: { workspaces: cloud.setup.workspaces(), connections } }
  },

  'POST /api/v1/workspaces/{workspace}/credential-lease'(cloud, asked) {
    requireDevice(cloud, asked)
    // The path starts with a slash, so part 0 is empty and part 4 is the workspace.
    const workspaceId = decodeURIComponent(asked.path.split('/')[4]!)
    const { connectionId, capability } = JSON.parse(asked.body.toString())
    // All three must fit: a connection's id under another workspace is not found.
    const connection = cloud.connections.find(
      known =>
        known.id === connectionId && known.workspaceId === workspaceId && known.capability === capability,
    )
    if (!connection) throw refuse(404, 'not_found', 'This workspace has no such connection.')
    const { externalId, resourceType, grant } = connection.resource
    if (grant.status !== 'active')
      throw refuse(409, 'grant_inactive', `${connection.displayName} has to be connected again.`)
    const accessToken = randomUUID()
    const lease = {
      connectionId,
      providerId: grant.providerId,
      capability,
      accessToken,
      tokenType: 'Bearer',
      ...connection.lend(accessToken),
      expiresAt: new Date(Date.now() + cloud.leaseSeconds * 1000).toISOString(),
      resource: { externalId, resourceType },
    }
    return { body: { lease } }
  },
}

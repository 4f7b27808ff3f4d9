/*
 * Lends the desktop access to a workspace's connected providers, with one lease for each pair of
 * workspace and capability. A call to access() gets the cached lease while it is still good, or
 * goes on to renew(), which joins a request under way or starts a new one. That request reads the
 * inventory, picks the connection, asks the cloud for a lease and caches it. Both maps belong to
 * one session: clear() has to run when it ends, and a request that outlives it is turned away by
 * comparing maps.
 */
import { z } from 'zod'
import type { CloudProviderAccess, ReadCapability } from '../../http/providerAccess'
import { isLeaseRefused } from '../../http/refusedLeases'
import { openCloudAccount } from '../account/getCloudAuthController'
import { readReply } from '../account/readReply'
import { cloudTime, responseError } from '../account/sendToCloud'
import { capabilities, capabilitySchema, findInInventory, readInventory } from './inventory'

/** A lease with less left is replaced before it is used. */
const LEAST_LEFT_MS = 30_000

const leaseSchema = z.object({
  lease: z.object({
    connectionId: z.string(),
    providerId: z.enum(['atlassian', 'gitlab']),
    capability: capabilitySchema,
    accessToken: z.string().min(1),
    tokenType: z.literal('Bearer'),
    apiBase: z.url(),
    webBase: z.url(),
    expiresAt: z.iso.datetime(),
    resource: z.object({ externalId: z.string(), resourceType: z.string() }).optional(),
  }),
})

/** Short-lived access to what the account has connected. It is kept in memory alone, and no longer than the session. */
export class CloudLeaseClient {
  private cache = new Map<string, CloudProviderAccess>()
  /** The requests of a sync find a lease run out at the same time, and share the next one. */
  private renewals = new Map<string, Promise<CloudProviderAccess>>()

  async access(workspaceLocalId: string, capability: ReadCapability): Promise<CloudProviderAccess> {
    // All three conditions must hold. With the cloud's clock at 12:00:00, a lease until 12:00:30
    // has exactly 30000 ms left, which isn't more than the least, so it is renewed; one until
    // 12:00:31 is still used. A token already refused is replaced however long it has left.
    const cached = this.cache.get(keyOf(workspaceLocalId, capability))
    const isGood =
      cached &&
      Date.parse(cached.expiresAt) - Date.parse(cloudTime()) > LEAST_LEFT_MS &&
      !isLeaseRefused(cached.accessToken)
    if (isGood) return cached
    return this.renew(workspaceLocalId, capability)
  }

  /** Asks the cloud in any case, which may have assigned another connection since. */
  renew(workspaceLocalId: string, capability: ReadCapability): Promise<CloudProviderAccess> {
    // Holds on to the map of this session. After clear(), a late request deletes its key from the
    // old map and can't remove a renewal of the next session.
    const { renewals } = this
    const key = keyOf(workspaceLocalId, capability)
    // The entry goes on failure as well as on success, so a failed request is shared by those who
    // wait for it but not by the next caller.
    const renewal =
      renewals.get(key) ?? this.lease(workspaceLocalId, capability).finally(() => renewals.delete(key))
    renewals.set(key, renewal)
    return renewal
  }

  private async lease(workspaceLocalId: string, capability: ReadCapability): Promise<CloudProviderAccess> {
    // Taken before the first await, so that the comparison at the end shows whether clear() ran in
    // between.
    const { cache } = this
    const inventory = await readInventory()
    const workspace = findInInventory(inventory, workspaceLocalId)
    if (!workspace) throw new Error('This QuartzMill workspace has not been synced to QuartzMill Cloud yet.')
    const { grantProvider, label } = capabilities[capability]
    // The connection, its resource and the grant behind it each have a status, and one that isn't
    // active rules the connection out. For jira-read the grant must also be one of atlassian.
    const connection = inventory.connections.find(
      ({ workspaceId, capability: granted, status, selected, resource }) =>
        workspaceId === workspace.id &&
        granted === capability &&
        status === 'active' &&
        selected &&
        resource.status === 'active' &&
        resource.grant.providerId === grantProvider &&
        resource.grant.status === 'active',
    )
    if (!connection)
      throw new Error(`No active QuartzMill Cloud ${label} connection is assigned to this workspace.`)
    const path = `/api/v1/workspaces/${encodeURIComponent(workspace.id)}/credential-lease`
    const account = await openCloudAccount()
    const reply = await account.request(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ connectionId: connection.id, capability }),
    })
    if (!reply.ok) throw await responseError(reply, 'QuartzMill Cloud could not issue provider access.')
    const { lease } = await readReply(leaseSchema, reply)
    // The session for which the lease was asked has ended, and its cache with it.
    if (cache !== this.cache) throw new Error('Sign in to QuartzMill Cloud before managing connections.')
    const { accessToken, apiBase, webBase, expiresAt, resource } = lease
    const access: CloudProviderAccess = {
      mode: 'bearer',
      accessToken,
      apiBase,
      webBase,
      capability: lease.capability,
      expiresAt,
      ...(resource && { resource }),
    }
    cache.set(keyOf(workspaceLocalId, capability), access)
    return access
  }

  /**
   * The maps are replaced and not emptied, because lease() notices the end of a session by the map
   * being another one. Emptied in place, the cache would take in a late lease of the old session.
   */
  clear(): void {
    this.cache = new Map()
    this.renewals = new Map()
  }
}

const keyOf = (workspaceLocalId: string, capability: ReadCapability) => `${workspaceLocalId}:${capability}`

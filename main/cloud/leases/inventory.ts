import { z } from 'zod'
import type { ReadCapability } from '../../http/providerAccess'
import { findBoundWorkspace } from '../../store/cloud/cloudWorkspaces'
import { getDb } from '../../store/database'
import { findCloudWorkspaceId } from '../../store/workspaces/workspaces'
import { openCloudAccount } from '../account/getCloudAuthController'
import { readReply } from '../account/readReply'
import { responseError } from '../account/sendToCloud'

export const capabilitySchema = z.enum(['jira-read', 'confluence-read', 'gitlab-read'])

export const capabilities: Record<ReadCapability, { grantProvider: string; label: string }> = {
  'jira-read': { grantProvider: 'atlassian', label: 'Jira' },
  'confluence-read': { grantProvider: 'atlassian', label: 'Confluence' },
  'gitlab-read': { grantProvider: 'gitlab', label: 'GitLab' },
}

/** What the account has connected. More than this may be told, and is no concern of the leases. */
const inventorySchema = z.object({
  workspaces: z.object({ id: z.string(), localId: z.string(), name: z.string(), slug: z.string() }).array(),
  connections: z
    .object({
      id: z.string(),
      workspaceId: z.string(),
      capability: z.string(),
      displayName: z.string(),
      status: z.string(),
      selected: z.boolean(),
      resource: z.object({
        id: z.string(),
        externalId: z.string(),
        resourceType: z.string(),
        displayName: z.string(),
        url: z.url().nullable(),
        status: z.string(),
        grant: z.object({ providerId: z.string(), status: z.string() }),
      }),
    })
    .array(),
})
type Inventory = z.output<typeof inventorySchema>

export async function readInventory(): Promise<Inventory> {
  const account = await openCloudAccount()
  const reply = await account.request('/api/v1/connections', { cache: 'no-store' })
  if (!reply.ok) throw await responseError(reply, 'QuartzMill Cloud connections could not be loaded.')
  return readReply(inventorySchema, reply)
}

/**
 * The cloud's side of a local workspace. What is bound goes by that alone, on either side: another computer's workspace
 * may have the same local id, and be another client's.
 */
export function findInInventory({ workspaces }: Inventory, workspaceLocalId: string) {
  const boundTo = findCloudWorkspaceId(getDb(), workspaceLocalId)
  return workspaces.find(({ id, localId }) =>
    boundTo ? id === boundTo : localId === workspaceLocalId && !findBoundWorkspace(id),
  )
}

/** The id of the connection by which the cloud lets the workspace read. */
export async function cloudBindingId(workspaceLocalId: string, capability: ReadCapability): Promise<string> {
  const inventory = await readInventory()
  const workspace = findInInventory(inventory, workspaceLocalId)
  const assigned = inventory.connections.find(
    ({ workspaceId, capability: granted, status }) =>
      workspaceId === workspace?.id && granted === capability && status === 'active',
  )
  if (!assigned) throw new Error('The verified cloud connection is no longer assigned to this workspace.')
  return assigned.id
}

/** The local id by which the cloud knows a workspace. A bound one may have come there from another computer. */
export async function cloudLocalId(workspaceId: string): Promise<string> {
  if (!findCloudWorkspaceId(getDb(), workspaceId)) return workspaceId
  return findInInventory(await readInventory(), workspaceId)?.localId ?? workspaceId
}

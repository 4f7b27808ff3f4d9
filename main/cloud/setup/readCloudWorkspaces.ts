import { z } from 'zod'
import { type CloudSetupSyncStatus, cloudSetupSyncStatusSchema } from '../../../shared/cloud/cloudSetupSync'
import type { CloudRequest } from '../account/sendToCloud'

/** The workspaces that the account has. */
export type CloudInventory = CloudSetupSyncStatus['availableWorkspaces']

export type SetupRequest = (path: string, init?: CloudRequest) => Promise<Response>

/** Strict about the workspaces; what else the inventory tells is no concern of setup sync. */
const workspaceInventorySchema = z.object({
  workspaces: cloudSetupSyncStatusSchema.shape.availableWorkspaces,
})

/** Asks which workspaces the account has. Gives nothing when the cloud can't tell. */
export async function readCloudWorkspaces(request: SetupRequest): Promise<CloudInventory | undefined> {
  try {
    const reply = await request('/api/v1/connections', { cache: 'no-store' })
    if (!reply.ok) return undefined
    return workspaceInventorySchema.safeParse(await reply.json()).data?.workspaces
  } catch {
    return undefined
  }
}

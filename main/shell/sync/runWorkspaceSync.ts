import { providerSyncs } from './providerSyncs'
import { type ProviderSyncOptions, runProviderSync } from './runProviderSync'
import { isShown } from './shownWorkspace'

/** Syncs what has news, one provider after the other. Ends early when the user switches to another workspace. */
export async function runWorkspaceSync({
  workspaceId,
  trigger = 'manual',
  force = false,
}: Partial<ProviderSyncOptions> & { workspaceId: string }): Promise<void> {
  for (const provider of providerSyncs) {
    if (!isShown(workspaceId)) return
    await runProviderSync(provider, workspaceId, { trigger, force })
  }
}

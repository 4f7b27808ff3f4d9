import type { ProviderSyncOptions } from './findNews'
import { providerSyncs } from './providerSyncs'
import { isShown } from './shownWorkspace'

/** Syncs what has news, one provider after the other. Ends early when the user switches to another workspace. */
export async function runWorkspaceSync({
  workspaceId,
  trigger = 'manual',
  force = false,
}: Partial<ProviderSyncOptions> & { workspaceId: string }): Promise<void> {
  for (const { run } of providerSyncs) {
    if (!isShown(workspaceId)) return
    await run(workspaceId, { trigger, force })
  }
}

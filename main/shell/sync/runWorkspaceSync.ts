import { cancellable } from '../../sync/syncRegistry'
import { providerSyncs } from './providerSyncs'
import { type ProviderSyncOptions, runProviderSync } from './runProviderSync'

/** Syncs what has news, one provider after the other. Ends when it is stopped, or the user switches to another workspace. */
export async function runWorkspaceSync({
  workspaceId,
  trigger = 'manual',
  force = false,
}: Partial<ProviderSyncOptions> & { workspaceId: string }): Promise<void> {
  await cancellable(workspaceId, async cancellation => {
    for (const provider of providerSyncs) {
      if (cancellation.cancelled) return
      await runProviderSync(provider, workspaceId, { trigger, force })
    }
  })
}

import { cancellable } from '../../sync/syncRegistry'
import { whatIsMissing } from './checkProvider'
import { providerSyncs } from './providerSyncs'
import { type ProviderSyncOptions, runProviderSync } from './runProviderSync'

/**
 * Syncs what has news, one provider after the other, and then goes on as long as that brings what is missing still.
 * Ends when it is stopped, or the user switches to another workspace.
 */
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
    for (const provider of providerSyncs) {
      let missing = whatIsMissing(provider, workspaceId)
      while (missing && !cancellation.cancelled) {
        await runProviderSync(provider, workspaceId, { trigger })
        const left = whatIsMissing(provider, workspaceId)
        missing = left === missing ? undefined : left
      }
    }
  })
}

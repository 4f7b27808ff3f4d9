import { RailStatus } from '../rail/RailStatus'
import { canSync, firstSyncDue, readyRoot, syncBusy } from '../state/derive'
import { newestMessage } from '../sync/newestMessage'
import type { ShellProps } from './ShellProps'

export function RailStatusHost({ state, actions }: ShellProps) {
  const failure = state.syncStatus?.providers.find(({ freshness }) => freshness === 'needs_attention')
  return (
    <RailStatus
      collapsed={state.railCollapsed}
      connections={readyRoot(state)?.connections ?? []}
      syncStatus={state.syncStatus}
      syncMessage={newestMessage(state, failure?.errorMessage)}
      syncing={syncBusy(state)}
      syncFailed={state.syncState === 'error' || failure !== undefined}
      canSync={canSync(state)}
      firstSyncDue={firstSyncDue(state)}
      onOpenSettings={providerId => actions.openSettings('connections', providerId)}
      onSyncNow={actions.syncNow}
      onCancelSync={actions.cancelSync}
    />
  )
}

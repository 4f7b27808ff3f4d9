import { canSync, readyRoot, syncBusy } from '../derive'
import { RailStatus } from '../rail/RailStatus'
import type { ShellProps } from './ShellProps'

export function RailStatusHost({ state, actions }: ShellProps) {
  const onlyGitLabRuns = state.gitlabSyncState === 'syncing' && state.syncState !== 'syncing'
  return (
    <RailStatus
      collapsed={state.railCollapsed}
      connections={readyRoot(state)?.connections ?? []}
      syncStatus={state.syncStatus}
      syncMessage={onlyGitLabRuns ? state.gitlabSyncMessage : state.syncMessage}
      syncing={syncBusy(state)}
      canSync={canSync(state)}
      onOpenSettings={providerId => actions.openSettings('connections', providerId)}
      onSyncNow={actions.syncNow}
      onCancelSync={actions.cancelSync}
    />
  )
}

/*
 * Sums up connections and syncing at the foot of the rail. One failing provider is picked to speak
 * for all, and its message competes with the newest one from the state.
 */
import { RailStatus } from '../rail/RailStatus'
import {
  activeWorkspaceId,
  canSync,
  firstSyncDue,
  isSignedInToCloud,
  restReason,
  shownConnections,
  syncBusy,
} from '../state/derive'
import { newestMessage } from '../sync/newestMessage'
import type { ShellProps } from './ShellProps'

export function RailStatusHost({ state, actions }: ShellProps) {
  // No status yet counts as no failure.
  const failures =
    state.syncStatus?.providers.filter(({ freshness }) => freshness === 'needs_attention') ?? []
  // Confluence is reached through Jira, so Jira's trouble is mostly the reason.
  const failure = failures.find(({ providerId }) => providerId === 'jira') ?? failures[0]
  // If Confluence and Jira both fail, Jira's message is used. Without an error message the reason
  // for resting stands in. The failed look also comes from a sync that ended in error while no
  // provider needs attention.
  return (
    <RailStatus
      collapsed={state.railCollapsed}
      connections={shownConnections(state)}
      signedInToCloud={isSignedInToCloud(state)}
      workspaceId={activeWorkspaceId(state)}
      syncStatus={state.syncStatus}
      syncMessage={newestMessage(state, failure?.errorMessage ?? restReason(state))}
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

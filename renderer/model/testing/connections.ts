/*
 * Builds connections and sync statuses for tests from the few values that a case is about.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'

/**
 * The id joins both arguments: "jira" alone gives "home-jira".
 */
export function connectionOf(providerId: string, workspaceId = 'home'): ConnectionSummary {
  return {
    id: `${workspaceId}-${providerId}`,
    quartzmillWorkspaceId: workspaceId,
    providerId,
    displayName: providerId,
    status: 'connected',
  }
}

export function statusOf(
  freshness: WorkspaceSyncStatus['freshness'],
  fields: Partial<WorkspaceSyncStatus> = {},
): WorkspaceSyncStatus {
  // The given fields come last and so replace the defaults.
  return { workspaceId: 'home', freshness, providers: [], recentRuns: [], ...fields }
}

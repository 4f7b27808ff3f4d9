/*
 * Turns a Jira sync's result into the status of its run; cancellation outranks warnings and
 * Confluence errors.
 */
import type { JiraSyncResult } from '../../../shared/jiraSync'
import type { SyncRunStatus } from '../../../shared/sync'

export function jiraSyncStatus({ cancelled, warnings, confluenceError }: JiraSyncResult): SyncRunStatus {
  if (cancelled) return 'cancelled'
  return warnings?.length || confluenceError ? 'partial' : 'success'
}

/*
 * Builds the sentences that report how a sync went. A summary of the counts comes first, then for
 * Jira what happened to Confluence, and last a few warnings, which all but the cancelled results
 * pass through the same filter. The workspace status is put together likewise from a fixed
 * sentence and the warnings of the latest runs.
 */
import type { ConfluenceRefreshResult } from '../../../shared/confluence/confluence'
import type { GitLabSyncResult } from '../../../shared/gitlab/gitlabSync'
import type { JiraSyncResult } from '../../../shared/jira/jiraSync'
import type { SyncFreshnessState, WorkspaceSyncStatus } from '../../../shared/sync/sync'

const MOST_WARNINGS = 2

export function formatJiraSyncMessage(result: JiraSyncResult): string {
  const { ticketsSynced, pagesSynced, confluence, confluenceError, warnings } = result
  // A cancelled sync returns early, so its warnings and Confluence result go untold.
  if (result.cancelled) return `Cancelled after ${ticketsSynced} tasks across ${pagesSynced} pages.`
  const selected = result.selectedProjects.length
  const summary =
    selected === 0
      ? `Loaded ${result.projectsSynced} Jira projects.`
      : `Synced ${ticketsSynced} tasks, ${result.sprintsSynced} sprints, and ${result.statusesSynced} statuses from ${selected} projects.`
  // A Confluence result wins over an error if both are there; with neither, nothing is added.
  const docs = confluence
    ? ` ${formatConfluenceRefreshMessage(confluence)}`
    : confluenceError
      ? ` Confluence refresh failed: ${confluenceError}`
      : ''
  return summary + docs + formatWarnings(warnings)
}

export function formatGitLabSyncMessage(result: GitLabSyncResult): string {
  const { commitsSynced, selectedProjects, linksCreated, warnings } = result
  if (result.cancelled) return `GitLab sync cancelled after ${commitsSynced} commits.`
  return `Synced ${commitsSynced} commits across ${selectedProjects.length} projects; ${linksCreated} Jira links.${formatWarnings(warnings)}`
}

/** Projects often fail for one and the same reason: the first of them tells it. */
function formatWarnings(warnings: string[] = []): string {
  // Cuts up to the first ": " only, so "QM: no boards: lacks a scope" leaves "no boards: lacks a
  // scope". A warning without ": " is its own reason.
  const reasons = warnings.map(warning => warning.replace(/^.*?: /, ''))
  // Keeps a warning if its reason occurs here for the first time. The full text is kept, prefix
  // included, and the limit applies after this, so repeats don't use up the places.
  const different = warnings.filter((_, index) => reasons.indexOf(reasons[index]!) === index)
  return different.length > 0 ? ` First issues: ${different.slice(0, MOST_WARNINGS).join(' · ')}` : ''
}

export function formatConfluenceRefreshMessage(result: ConfluenceRefreshResult): string {
  const { docs, bodiesPrefetched, bodyPrefetchFailures } = result
  const failed = bodyPrefetchFailures > 0 ? `, ${bodyPrefetchFailures} failed` : ''
  return `Loaded ${docs.length} Confluence pages; ${bodiesPrefetched} bodies loaded${failed}.`
}

const STATUS_SENTENCES: Record<SyncFreshnessState, string> = {
  up_to_date: 'Workspace sync is up to date.',
  changes_available: 'Workspace updates are available.',
  syncing: 'Workspace sync is running.',
  needs_attention: 'Workspace sync needs attention.',
  checking: 'Checking workspace sync freshness.',
  unknown: 'Workspace sync status is unknown.',
}

/** Says how fresh the workspace is, and what the last sync of each provider had to leave out. */
export function formatWorkspaceSyncStatus({ freshness, providers, recentRuns }: WorkspaceSyncStatus): string {
  const warnings = providers.flatMap(({ providerId }) => {
    // `find` takes the first match, so this is the latest run only as long as `recentRuns` is
    // ordered newest first.
    const last = recentRuns.find(run => run.providerId === providerId)
    return (last?.summary.warnings as string[] | undefined) ?? []
  })
  // The same status must always give the same text: `takeSyncStatus` compares it with the message
  // on show to tell whether that came from the status before.
  return STATUS_SENTENCES[freshness] + formatWarnings(warnings)
}

import type { Project } from '../../../shared/jira/jiraProjects'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { listTicketKeysForChangelogSync } from '../../store/jira/statusEvents'
import { countTicketsForScope } from '../../store/jira/ticketQueries'
import { softDeleteMissingTicketsForProject } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { getJiraAccount } from '../jira/account'
import { externalIdOf } from '../jira/recordIds'
import { countJiraIssuesForProject, listJiraIssueKeyPage } from '../jira/tickets'
import type { JiraSyncRun } from './jiraRun'
import { getProjectCursor, JIRA_SYNC_PAGE_SIZE } from './projectCursor'
import { SEARCH_LAG_MS } from './ticketPage'

const DELETION_SWEEP_INTERVAL_MS = 86_400_000
const MAX_DELETION_SWEEP_PAGES_PER_PROJECT = 1000

export const reconcileSyncScope = (projectId: string) => syncScopes.reconcile + projectId

interface SweepInput {
  backfillActive: boolean
  lastReconciledAt?: string
  now: number
}

export function deletionSweepDecision({
  backfillActive,
  lastReconciledAt,
  now,
}: SweepInput): 'skip-backfill' | 'sweep-due' | 'count-check' {
  if (backfillActive) return 'skip-backfill'
  const age = now - Date.parse(lastReconciledAt ?? '')
  return age < DELETION_SWEEP_INTERVAL_MS ? 'count-check' : 'sweep-due'
}

/** Marks the tickets that Jira no longer has. */
export async function reconcileDeletedTicketsForProject(run: JiraSyncRun, project: Project): Promise<void> {
  try {
    if (await isSweepDue(run, project)) await sweepDeletedTickets(run, project)
  } catch (error) {
    warnOfFailure(run, `${project.key}: deletion reconciliation failed`, error)
  }
}

async function isSweepDue(run: JiraSyncRun, { id: projectId, key }: Project): Promise<boolean> {
  const connectionId = run.connection.id
  const record = getSyncMetadata<{ lastReconciledAt: string }>(connectionId, reconcileSyncScope(projectId))
  const decision = deletionSweepDecision({
    backfillActive: !!getProjectCursor(connectionId, projectId)?.backfillBefore,
    lastReconciledAt: record?.lastReconciledAt,
    now: Date.now(),
  })
  if (decision !== 'count-check') return decision === 'sweep-due'
  const storedCount = countTicketsForScope({ connectionId, projectId })
  if ((run.ticketCounts.get(projectId) ?? 0) >= storedCount) return false
  // Tickets may have been made since the run began, so a lower count has to be a present one.
  return (await countJiraIssuesForProject(run, key)) < storedCount
}

async function sweepDeletedTickets(run: JiraSyncRun, { id: projectId, key }: Project): Promise<void> {
  const settledBefore = subtractOverlap(serviceTime(run), SEARCH_LAG_MS)
  const listed = new Set<string>()
  let nextPageToken: string | undefined
  for (let pages = 1; pages === 1 || nextPageToken; pages += 1) {
    if (pages > MAX_DELETION_SWEEP_PAGES_PER_PROJECT) {
      const count = MAX_DELETION_SWEEP_PAGES_PER_PROJECT * JIRA_SYNC_PAGE_SIZE
      run.warnings.push(`${key}: deletion reconciliation capped after ${count} keys.`)
      return
    }
    stopIfAsked(run)
    const page = await listJiraIssueKeyPage(run, key, JIRA_SYNC_PAGE_SIZE, nextPageToken)
    for (const { externalId } of page.issues) listed.add(externalId)
    nextPageToken = page.nextPageToken
  }
  // Someone who isn't signed in is told of no tickets, and only this request says so.
  await getJiraAccount(run)
  const deleted = await store(run, connectionId => {
    // The search may not know the newest yet.
    for (const { id } of listTicketKeysForChangelogSync(connectionId, projectId, settledBefore))
      listed.add(externalIdOf(id))
    const lastReconciledAt = new Date().toISOString()
    saveSyncMetadata(connectionId, 'jira', reconcileSyncScope(projectId), { lastReconciledAt })
    return softDeleteMissingTicketsForProject(connectionId, projectId, listed)
  })
  if (deleted > 0)
    run.warnings.push(`${key}: marked ${deleted} cached tasks deleted because Jira no longer returned them.`)
}

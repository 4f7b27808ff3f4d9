import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Site } from '../../http/accessSource'
import { failedWith } from '../../http/errors'
import { mapConcurrent } from '../../http/mapConcurrent'
import { subtractOverlap } from '../../http/subtractOverlap'
import { listSelectedProjectsFromDb } from '../../store/jira/jiraProjects'
import { selectNewerTickets } from '../../store/jira/tickets'
import { getSyncMetadata } from '../../store/sync/syncMetadata'
import { maxIso } from '../../store/sync/workspaceSyncStatus'
import { listTeams } from '../../store/teams/teams'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import type { Finding } from '../../sync/ProviderSync'
import { ensureJiraAccountTimeZone } from '../jira/account'
import { listJiraProjects } from '../jira/projects'
import { listJiraUpdates } from '../jira/tickets'
import { atlassianSite, resolveAtlassianReadAccess } from '../readAccess'
import { INITIAL_SYNC_SCOPE } from './finishRun'
import { getProjectCursor, INCREMENTAL_SYNC_OVERLAP_MS } from './projectCursor'
import { getTicketCommentsSyncedAt } from './ticketComments'

interface JiraProjectProbe {
  projectKey: string
  changed: boolean
  changedTickets: number
  lastSyncedAt?: string
  backfillBefore?: string
  commentGapTickets: number
}

/** Finds out whether Jira has anything new, with one short search for each project. */
export async function checkJiraFreshness(connection: ConnectionSummary): Promise<Finding> {
  if (hasNoSpaceToSync(connection)) return { freshness: 'unknown', pendingSummary: { selectedProjects: 0 } }
  await resolveAtlassianReadAccess(connection, 'jira-read')
  const selected = listSelectedProjectsFromDb(connection.id)
  const site = atlassianSite(connection, 'jira-read')
  if (!selected.length) {
    // The first sync is still to come, and there is something to sync once Jira has a project.
    const freshness = (await listJiraProjects(site)).length ? 'changes_available' : 'up_to_date'
    return { freshness, pendingSummary: { selectedProjects: 0 } }
  }
  await ensureJiraAccountTimeZone(site)
  const probes = await mapConcurrent(selected, selected.length, project => probeJiraProject(site, project))
  const changed = probes.filter(probe => probe.changed)
  return {
    freshness: changed.length ? 'changes_available' : 'up_to_date',
    lastSyncedAt: maxIso(probes.map(({ lastSyncedAt }) => lastSyncedAt)),
    pendingSummary: {
      selectedProjects: selected.length,
      changedProjects: changed.map(({ projectKey }) => projectKey),
      changedTickets: sum(changed.map(({ changedTickets }) => changedTickets)),
      backfillProjects: probes
        .filter(({ backfillBefore }) => backfillBefore)
        .map(({ projectKey }) => projectKey),
      commentGapTickets: sum(probes.map(({ commentGapTickets }) => commentGapTickets)),
    },
  }
}

/** Whether the user has left out all projects, which is possible once a first sync has found them. */
export function hasNoSpaceToSync({ id }: ConnectionSummary): boolean {
  return !listSelectedProjectsFromDb(id).length && !!getSyncMetadata(id, INITIAL_SYNC_SCOPE)
}

/**
 * Lists the projects whose older tickets are still missing, with how far back each is read: a large site is complete
 * after several runs. Nothing when there is none.
 */
export function missingOlderTickets({ id }: ConnectionSummary): string | undefined {
  const boundaries = listSelectedProjectsFromDb(id).flatMap(project => {
    const boundary = getProjectCursor(id, project.id)?.backfillBefore
    return boundary ? `${project.key} ${boundary}` : []
  })
  return boundaries.join(', ') || undefined
}

export async function probeJiraProject(site: Site, project: Project): Promise<JiraProjectProbe> {
  const { lastSyncedAt, backfillBefore } = getProjectCursor(site.connection.id, project.id) ?? {}
  const since = lastSyncedAt && subtractOverlap(lastSyncedAt, INCREMENTAL_SYNC_OVERLAP_MS)
  const tickets = await listJiraUpdates(site, project.key, since).catch(error => {
    if (!failedWith(error, 400)) throw error
    return undefined
  })
  // Jira refuses to search a project that was archived or hidden. A sync notices, and leaves it out from then on.
  if (!tickets) return { projectKey: project.key, changed: true, changedTickets: 0, commentGapTickets: 0 }
  // A sync in the background reads comments for the teams' standups alone.
  const withComments = listTeams(getActiveWorkspaceId()).length ? tickets : []
  const found = {
    lastSyncedAt,
    backfillBefore,
    changedTickets: selectNewerTickets(tickets).length,
    commentGapTickets: withComments.filter(
      ({ id, updatedAt }) => updatedAt > (getTicketCommentsSyncedAt(site.connection.id, id) ?? ''),
    ).length,
  }
  return { ...found, projectKey: project.key, changed: jiraProjectNeedsSync(found) }
}

export function jiraProjectNeedsSync({
  lastSyncedAt,
  changedTickets,
  backfillBefore,
  commentGapTickets,
}: Omit<JiraProjectProbe, 'projectKey' | 'changed'>): boolean {
  return !lastSyncedAt || changedTickets > 0 || !!backfillBefore || commentGapTickets > 0
}

function sum(counts: readonly number[]): number {
  return counts.reduce((total, count) => total + count, 0)
}

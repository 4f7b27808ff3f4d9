import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraSyncProgress, JiraSyncResult } from '../../../shared/jira/jiraSync'
import { findJiraChanges, forgetJiraChanges } from '../../store/jira/jiraChanges'
import { stopIfAsked, store, unlessOver, unlessStopped } from '../../sync/run'
import type { SyncCancellation } from '../../sync/syncRegistry'
import { ensureJiraAccountTimeZone, isJiraTranslated } from '../jira/account'
import { countJiraIssuesForProject } from '../jira/tickets'
import { requireConnectedJiraRead } from '../readAccess'
import { ensureFinishTimes, ensureTextFormatVersion, ensureTranslatedPriorities } from '../textFormat'
import { saveBoardMembershipMetadata, syncBoardIssuePages } from './boardMembership'
import { syncBoardsAndSprints } from './boardsAndSprints'
import { ensureWholeHistories } from './ensureWholeHistories'
import { finalizeJiraSyncMetadata } from './finishRun'
import { beginJiraRun, type JiraSyncRun, report } from './jiraRun'
import { syncProjectStatuses } from './projectStatuses'
import { syncProjectTicketPages } from './projectTickets'
import { relinkCachedGitCommitsToFreshJiraTickets } from './relinkCommits'
import { resolveSelectedProjects, syncProjects } from './selectProjects'
import { syncSprintIssuePages } from './sprintIssues'
import { syncProjectComments } from './ticketComments'
import { tryRefreshConfluence } from './tryRefreshConfluence'

export interface JiraSyncOptions {
  /** The cancellation of the workspace's slot in the registry. */
  cancellation: SyncCancellation
  onProgress?: (progress: JiraSyncProgress) => void
  /** Syncs only these projects. The user's selection stays as it is. */
  projectIds?: readonly string[]
  includeComments?: boolean
  /** Comments are read of tickets that changed within this time. */
  commentWindowHours?: number
  /** Refreshes Confluence too, once Jira is mirrored. */
  includeConfluence?: boolean
}

/**
 * Brings the mirror of the active workspace's Jira site up to date. A large site is complete after several runs: each
 * goes on where the one before it ended, whether that was finished, stopped or failed.
 */
export async function syncJira(options: JiraSyncOptions): Promise<JiraSyncResult> {
  const { connection } = await requireConnectedJiraRead('Connect Jira before syncing.')
  const run = beginJiraRun(connection, options.cancellation, options.onProgress)
  const projects = await unlessStopped(run, () => findProjects(run, options.projectIds))
  if (!projects) {
    report(run, { phase: 'cancelled', message: completionMessage(run) })
    return resultOf(run, connection, { cancelled: true })
  }
  const projectsSynced = projects.length
  if (!run.selectedProjects.length) {
    run.progress.setSetupStepsTotal(2)
    const confluence = options.includeConfluence ? await tryRefreshConfluence(run, { setupTick: true }) : {}
    return resultOf(run, connection, {
      projectsSynced,
      ...(run.cancelled && { cancelled: true }),
      ...confluence,
    })
  }

  await unlessStopped(run, () => countTickets(run, projectsSynced))
  const { boards, sprints } = await syncBoardsAndSprints(run)
  const statusesSynced = await syncProjectStatuses(run)
  const boardsWithMembership = await syncBoardIssuePages(run, boards)
  await unlessOver(run, () => saveBoardMembershipMetadata(run, boardsWithMembership))
  await syncProjectTicketPages(run)
  await syncSprintIssuePages(run, sprints)
  if (options.includeComments) await syncProjectComments(run, options.commentWindowHours)

  const stamped = await unlessOver(run, async () => {
    await relinkCachedGitCommitsToFreshJiraTickets(run)
    return finalizeJiraSyncMetadata(run)
  })
  const confluence = options.includeConfluence ? await tryRefreshConfluence(run) : {}
  const message = completionMessage(run, confluence)
  const changes = findJiraChanges(connection.id)
  report(run, { phase: run.cancelled ? 'cancelled' : 'complete', message, changes })
  // After a run that was stopped, the window reads the changes only if it has started that run itself. So they are kept
  // for the next one.
  if (!run.cancelled) forgetJiraChanges(connection.id)
  return resultOf(run, stamped ?? connection, {
    ...changes,
    projectsSynced,
    statusesSynced,
    sprintsSynced: sprints.length,
    cancelled: run.cancelled,
    ...confluence,
  })
}

/** Returns all projects that Jira lists, and gives the run those that it is to work on. */
async function findProjects(run: JiraSyncRun, projectIds?: readonly string[]): Promise<Project[]> {
  if (await store(run, ensureTextFormatVersion))
    run.warnings.push(
      'Cached text predates the current ingest format — re-downloading ticket text, comments, and doc bodies.',
    )
  await store(run, ensureWholeHistories)
  await store(run, ensureFinishTimes)
  await ensureJiraAccountTimeZone(run)
  if (await isJiraTranslated(run)) await store(run, ensureTranslatedPriorities)
  report(run, { phase: 'projects', message: 'Refreshing Jira projects', setupTick: true })
  const projects = await syncProjects(run)
  run.selectedProjects = await store(run, id => resolveSelectedProjects(id, projects, projectIds))
  return projects
}

/**
 * Asks how many tickets each project has. Hardly more than the shown progress depends on that, so a project whose
 * number Jira doesn't tell is no reason to stop.
 */
async function countTickets(run: JiraSyncRun, projectsListed: number): Promise<void> {
  const { progress, selectedProjects, ticketCounts } = run
  progress.setSetupStepsTotal(3 * selectedProjects.length + 3)
  await Promise.all(
    selectedProjects.map(async ({ id, key }) => {
      try {
        ticketCounts.set(id, await countJiraIssuesForProject(run, key))
      } catch {
        stopIfAsked(run)
      }
    }),
  )
  const total = [...ticketCounts.values()].reduce((sum, count) => sum + count, 0)
  progress.setTicketsTotal(total)
  const tasks = total > 0 ? ` · ~${total.toLocaleString()} tasks` : ''
  const message = `Loaded ${projectsListed} projects · syncing ${selectedProjects.length}${tasks}`
  report(run, { phase: 'projects', message, setupTick: true })
}

type ConfluenceOutcome = Pick<JiraSyncResult, 'confluence' | 'confluenceError'>

function completionMessage(
  { cancelled, ticketsSynced }: JiraSyncRun,
  { confluence, confluenceError }: ConfluenceOutcome = {},
): string {
  if (cancelled) return `Cancelled after ${ticketsSynced} Jira tasks`
  const synced = `Synced ${ticketsSynced} Jira tasks`
  if (confluence) return `${synced} and ${confluence.docs.length} Confluence pages`
  return confluenceError ? `${synced}, but Confluence refresh failed` : synced
}

function resultOf(
  { selectedProjects, pagesSynced, ticketsSynced, warnings }: JiraSyncRun,
  connection: ConnectionSummary,
  outcome: Partial<JiraSyncResult>,
): JiraSyncResult {
  return {
    connection,
    projectsSynced: 0,
    selectedProjects,
    statusesSynced: 0,
    sprintsSynced: 0,
    ticketsSynced,
    pagesSynced,
    ...(warnings.length && { warnings }),
    ...outcome,
  }
}

import type { Sprint } from '../../../shared/jira/jiraProjects'
import { listTicketIdsForSprintFromDb, selectNewerTickets, setSprintTickets } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { hasToStop, stopIfAsked, store, warnOfFailure, workOn } from '../../sync/run'
import {
  type ListedIssue,
  listJiraSprintIssueIdPage,
  listJiraSprintIssuePage,
  type PageStart,
} from '../jira/issueLists'
import { type JiraSyncRun, report } from './jiraRun'
import { selectSprintsForIssueSync } from './selectSprintsForIssueSync'
import { readTicketsOfProject } from './ticketsOfProject'

const JIRA_SPRINT_ISSUE_PAGE_SIZE = 100
const MAX_SPRINT_ISSUE_PAGES_PER_SPRINT = 10

interface SprintIssueRecord {
  sprintId: string
  sprintName: string
  projectId: string
  projectKey?: string
  pagesSynced: number
  ticketsSynced: number
  /** When the sprint's tickets were last read, or found to be the same. */
  syncedAt: string
  /** The sprint's state at that time. Absent where an earlier version wrote the record. */
  state?: Sprint['state']
}

export const sprintIssueSyncScope = (sprintId: string) => `jira-sprint-issues:${sprintId}`

/** Brings up to date which tickets are in the sprints, with the tickets themselves. */
export async function syncSprintIssuePages(run: JiraSyncRun, sprints: readonly Sprint[]): Promise<void> {
  const projectIds = new Set(run.selectedProjects.map(({ id }) => id))
  const recordOf = ({ id }: Sprint) =>
    getSyncMetadata<SprintIssueRecord>(run.connection.id, sprintIssueSyncScope(id))
  const recent = new Set(selectSprintsForIssueSync(sprints))
  // A sprint that was open when it was last read may have ended since, at a time when nobody synced. Where an earlier
  // version noted no state, all tickets are read again after the update anyway.
  const wasOpen = (sprint: Sprint) => (recordOf(sprint)?.state ?? 'closed') !== 'closed'
  const chosen = sprints.filter(
    sprint => projectIds.has(sprint.projectId) && (recent.has(sprint) || wasOpen(sprint)),
  )
  await workOn(run, chosen, async sprint => {
    const scope = sprintIssueSyncScope(sprint.id)
    const record = recordOf(sprint)
    if (isClosedSprintAlreadySynced(sprint, record)) return
    const hasClosed = sprint.state === 'closed' && !!record && record.state !== 'closed'
    if (record?.syncedAt && !hasClosed && (await sprintMembershipUnchanged(run, sprint))) {
      const renewed = { ...record, state: sprint.state, syncedAt: new Date().toISOString() }
      await store(run, connectionId => saveSyncMetadata(connectionId, 'jira', scope, renewed))
      return
    }
    let read: SprintReading
    try {
      read = await readSprintIssues(run, sprint)
      // When a sprint ends, its unfinished tickets leave it without counting as updated, so all of them are read again.
      const outdated = hasClosed ? read.issues : selectNewerTickets(read.issues)
      const externalIds = outdated.map(({ externalId }) => externalId)
      await readTicketsOfProject(run, sprint.projectId, externalIds)
    } catch (error) {
      return warnOfFailure(run, `${sprint.name}: sprint issue sync failed`, error)
    }
    await storeMembership(run, sprint, read)
  })
}

/** Whether a sprint was read after it was closed. From then on, nothing moves in or out of it. */
export function isClosedSprintAlreadySynced(
  { state, endsAt }: Sprint,
  record: Pick<SprintIssueRecord, 'state' | 'syncedAt'> | undefined,
): boolean {
  return state === 'closed' && !!endsAt && record?.state === 'closed' && record.syncedAt > endsAt
}

/**
 * Whether the sprint has the same tickets as here. False when that can't be found out: the sprint is then read in full.
 */
async function sprintMembershipUnchanged(run: JiraSyncRun, sprint: Sprint): Promise<boolean> {
  const ids = new Set<string>()
  let startAt: PageStart | undefined = 0
  try {
    for (let pages = 0; startAt !== undefined; pages += 1) {
      if (pages === MAX_SPRINT_ISSUE_PAGES_PER_SPRINT) return false
      const page = await listJiraSprintIssueIdPage(run, sprint, startAt, JIRA_SPRINT_ISSUE_PAGE_SIZE)
      for (const id of page.issueIds) ids.add(id)
      startAt = page.nextStartAt
    }
  } catch (error) {
    if (hasToStop(run)) throw error
    return false
  }
  const cached = listTicketIdsForSprintFromDb(run.connection.id, sprint.id)
  return ids.size === cached.size && [...ids].every(id => cached.has(id))
}

interface SprintReading {
  issues: ListedIssue[]
  pages: number
  isCapped: boolean
}

/** Reads all of a sprint's tickets before any is stored, so that a failure half-way empties no sprint. */
async function readSprintIssues(run: JiraSyncRun, sprint: Sprint): Promise<SprintReading> {
  const issues = new Map<string, ListedIssue>()
  let startAt: PageStart = 0
  for (let pages = 1; ; pages += 1) {
    stopIfAsked(run)
    const message = `Syncing ${sprint.name} sprint issues`
    report(run, { phase: 'tickets', message, projectId: sprint.projectId })
    const page = await listJiraSprintIssuePage(run, sprint, startAt, JIRA_SPRINT_ISSUE_PAGE_SIZE)
    const own = page.issues.filter(({ projectId }) => projectId === sprint.projectId)
    for (const issue of own) issues.set(issue.id, issue)
    run.pagesSynced += 1
    run.ticketsSynced += own.length
    const isCapped = pages === MAX_SPRINT_ISSUE_PAGES_PER_SPRINT
    if (page.nextStartAt === undefined || isCapped)
      return { issues: [...issues.values()], pages, isCapped: page.nextStartAt !== undefined }
    startAt = page.nextStartAt
  }
}

/** Stores which tickets the sprint has, all at once. */
async function storeMembership(
  run: JiraSyncRun,
  sprint: Sprint,
  { issues, pages, isCapped }: SprintReading,
): Promise<void> {
  const record: SprintIssueRecord = {
    sprintId: sprint.id,
    sprintName: sprint.name,
    projectId: sprint.projectId,
    projectKey: run.selectedProjects.find(({ id }) => id === sprint.projectId)?.key,
    pagesSynced: pages,
    ticketsSynced: issues.length,
    syncedAt: new Date().toISOString(),
    state: sprint.state,
  }
  const ids = issues.map(({ id }) => id)
  await store(run, connectionId => {
    setSprintTickets(connectionId, sprint, ids, { isPart: isCapped })
    saveSyncMetadata(connectionId, 'jira', sprintIssueSyncScope(sprint.id), record)
  })
  if (isCapped) {
    const count = pages * JIRA_SPRINT_ISSUE_PAGE_SIZE
    run.warnings.push(`${sprint.name}: sprint issue sync capped at ${count} tasks.`)
  }
}

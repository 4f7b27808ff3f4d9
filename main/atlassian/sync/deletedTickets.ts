import { DAY_MS } from '../../../shared/dayMs'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import { countTicketsForScope } from '../../store/jira/ticketQueries'
import { listLiveTicketsOfProject, softDeleteMissingTicketsForProject } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'
import { isRecent } from '../../sync/isRecent'
import { stopIfAsked, store, warnOfFailure } from '../../sync/run'
import { getJiraAccount } from '../jira/account'
import { ticketId } from '../jira/recordIds'
import { countJiraIssuesForProject, listJiraIssueKeyPage } from '../jira/tickets'
import type { JiraSyncRun } from './jiraRun'
import { getProjectCursor, JIRA_SYNC_PAGE_SIZE } from './projectCursor'
import { SEARCH_LAG_MS } from './ticketPage'
import { readTicketsOfProject } from './ticketsOfProject'

const DELETION_SWEEP_INTERVAL_MS = DAY_MS
const MAX_DELETION_SWEEP_PAGES_PER_PROJECT = 1000
/**
 * How often a project's tickets are listed in a row. Even a search that forgets one in twenty has told of nearly all
 * after three.
 */
const MAX_SWEEPS_IN_A_ROW = 5

export const reconcileSyncScope = (projectId: string) => syncScopes.reconcile + projectId

interface SweepInput {
  backfillActive: boolean
  lastReconciledAt?: string
  now: number
}

/** Says whether all tickets are to be listed, only counted, or left alone until the older ones are here. */
export function deletionSweepDecision({
  backfillActive,
  lastReconciledAt,
  now,
}: SweepInput): 'skip-backfill' | 'sweep-due' | 'count-check' {
  if (backfillActive) return 'skip-backfill'
  return isRecent(lastReconciledAt, DELETION_SWEEP_INTERVAL_MS, now) ? 'count-check' : 'sweep-due'
}

/** What the last sweep has noted of a project. A sweep lists all of its tickets to find those that were deleted. */
interface SweepRecord {
  /** When the last sweep ended. Absent while the first one is under way. */
  lastReconciledAt?: string
  /** How many of the project's tickets Jira has without listing them. */
  unlisted?: number
  /** Jira's ids of the tickets that sweeps have read, and whose histories are still to be read. */
  returned?: string[]
}

function getSweepRecord(connectionId: string, projectId: string): SweepRecord | undefined {
  return getSyncMetadata(connectionId, reconcileSyncScope(projectId))
}

function saveSweepRecord(connectionId: string, projectId: string, record: SweepRecord): void {
  saveSyncMetadata(connectionId, 'jira', reconcileSyncScope(projectId), record)
}

/**
 * Marks the tickets that Jira no longer has as deleted, and reads those that are missing or outdated here. Returns the
 * latter, whose histories may be missing too. A run may end before it has read these, so the next runs return the same
 * tickets until `settleReturnedTickets` is called.
 */
export async function reconcileDeletedTicketsForProject(
  run: JiraSyncRun,
  project: Project,
): Promise<Pick<Ticket, 'id' | 'key'>[]> {
  try {
    if (await isSweepDue(run, project)) await sweepUntilWhole(run, project)
  } catch (error) {
    warnOfFailure(run, `${project.key}: deletion reconciliation failed`, error)
  }
  return listReturnedTickets(run.connection.id, project.id)
}

function listReturnedTickets(connectionId: string, projectId: string): Pick<Ticket, 'id' | 'key'>[] {
  const { returned = [] } = getSweepRecord(connectionId, projectId) ?? {}
  if (!returned.length) return []
  const here = listLiveTicketsOfProject(connectionId, projectId)
  return returned.flatMap(externalId => {
    const ticket = here.get(externalId)
    return ticket ? { id: ticketId(connectionId, externalId), key: ticket.key } : []
  })
}

/** Forgets which tickets were returned. To be called once their histories are read. */
export async function settleReturnedTickets(run: JiraSyncRun, { id: projectId }: Project): Promise<void> {
  await store(run, connectionId => {
    const record = getSweepRecord(connectionId, projectId)
    if (record?.returned) saveSweepRecord(connectionId, projectId, { ...record, returned: undefined })
  })
}

async function isSweepDue(run: JiraSyncRun, { id: projectId, key }: Project): Promise<boolean> {
  const connectionId = run.connection.id
  const record = getSweepRecord(connectionId, projectId)
  const decision = deletionSweepDecision({
    backfillActive: !!getProjectCursor(connectionId, projectId)?.backfillBefore,
    lastReconciledAt: record?.lastReconciledAt,
    now: Date.now(),
  })
  if (decision !== 'count-check') return decision === 'sweep-due'
  const expected = countTicketsForScope({ connectionId, projectId }) - (record?.unlisted ?? 0)
  const estimate = run.ticketCounts.get(projectId)
  if (estimate === undefined || estimate >= expected) return false
  // The estimate is from the beginning of the run, and tickets may have been made since. So Jira is asked again.
  return (await countJiraIssuesForProject(run, key)) < expected
}

/**
 * Sweeps until no ticket turns up any more that was updated a while ago. Jira's search forgets some while it is asked
 * for all, so that one sweep may not find all that are missing here.
 */
async function sweepUntilWhole(run: JiraSyncRun, project: Project): Promise<void> {
  const settledBefore = subtractOverlap(serviceTime(run), SEARCH_LAG_MS)
  for (let sweeps = 0; sweeps < MAX_SWEEPS_IN_A_ROW; sweeps += 1) {
    const found = await sweepDeletedTickets(run, project)
    if (!found.some(({ updatedAt }) => updatedAt < settledBefore)) break
  }
}

type TicketState = Pick<Ticket, 'key' | 'updatedAt'>

function isOutdated(here: TicketState | undefined, { updatedAt }: TicketState): boolean {
  return !here || here.updatedAt < updatedAt
}

/**
 * Compares Jira's list of a project's tickets with those here once, and returns the ones that were missing or outdated.
 */
async function sweepDeletedTickets(run: JiraSyncRun, project: Project): Promise<Ticket[]> {
  const { id: projectId, key } = project
  const settledBefore = subtractOverlap(serviceTime(run), SEARCH_LAG_MS)
  const listed = await listIssues(run, key)
  if (!listed) return []
  // Someone who isn't signed in is told of no tickets, and only this request says so.
  await getJiraAccount(run)
  const here = listLiveTicketsOfProject(run.connection.id, projectId)
  const unlisted = [...here.keys()].filter(id => !listed.has(id))
  // When a project gets another key, so do its tickets, without counting as updated.
  const behind = [...listed].filter(
    ([id, inJira]) => isOutdated(here.get(id), inJira) || here.get(id)?.key !== inJira.key,
  )
  // Tickets that aren't listed are asked for by their ids, since under load Jira's search leaves out some that are
  // there.
  const toRead = [...unlisted, ...behind.map(([id]) => id)]
  if (toRead.length) await noteReturnedTickets(run, projectId, toRead)
  const found = await readTicketsOfProject(run, projectId, toRead)
  const existing = new Set(found.map(({ source }) => source.externalId))
  const deleted = await store(run, connectionId => {
    // Tickets that came here meanwhile stay: Jira wasn't asked for them.
    const reported = new Set(listLiveTicketsOfProject(connectionId, projectId).keys())
    for (const id of unlisted) if (!existing.has(id)) reported.delete(id)
    const isUnlisted = ({ source, updatedAt }: Ticket) =>
      !listed.has(source.externalId) && updatedAt < settledBefore
    saveSweepRecord(connectionId, projectId, {
      ...getSweepRecord(connectionId, projectId),
      lastReconciledAt: new Date().toISOString(),
      // A ticket that was only just made doesn't count: it is listed soon, and would then stand for one that was
      // deleted.
      unlisted: found.filter(isUnlisted).length,
    })
    return softDeleteMissingTicketsForProject(connectionId, projectId, reported)
  })
  if (deleted > 0)
    run.warnings.push(`${key}: marked ${deleted} cached tasks deleted because Jira no longer returned them.`)
  return found.filter(ticket => isOutdated(here.get(ticket.source.externalId), ticket))
}

/**
 * Notes tickets whose histories are to be read. To be called before they are stored, when they are no longer missing.
 */
async function noteReturnedTickets(
  run: JiraSyncRun,
  projectId: string,
  externalIds: readonly string[],
): Promise<void> {
  await store(run, connectionId => {
    const record = getSweepRecord(connectionId, projectId)
    const returned = [...new Set([...(record?.returned ?? []), ...externalIds])]
    saveSweepRecord(connectionId, projectId, { ...record, returned })
  })
}

/** Lists all issues of a project by Jira's own ids. Returns nothing when there are more than a sweep takes. */
async function listIssues(run: JiraSyncRun, key: string): Promise<Map<string, TicketState> | undefined> {
  const listed = new Map<string, TicketState>()
  let nextPageToken: string | undefined
  for (let pages = 1; pages === 1 || nextPageToken; pages += 1) {
    if (pages > MAX_DELETION_SWEEP_PAGES_PER_PROJECT) {
      const count = MAX_DELETION_SWEEP_PAGES_PER_PROJECT * JIRA_SYNC_PAGE_SIZE
      run.warnings.push(`${key}: deletion reconciliation capped after ${count} keys.`)
      return undefined
    }
    stopIfAsked(run)
    const page = await listJiraIssueKeyPage(run, key, JIRA_SYNC_PAGE_SIZE, nextPageToken)
    for (const { externalId, ...state } of page.issues) listed.set(externalId, state)
    nextPageToken = page.nextPageToken
  }
  return listed
}

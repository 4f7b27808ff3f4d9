import { DAY_MS } from '../../../shared/dayMs'
import {
  listStatusEntries,
  readMoveRows,
  readTicketRows,
  type StatusEntry,
  type TicketRow,
} from '../../store/insights/analyticsRows'
import { listJiraUsersFromDb } from '../../store/jira/jiraUsers'
import { STUCK_DAYS } from '../periods'
import { countOne } from './commitFigures'
import { Flow, type TicketOfFlow } from './Flow'
import { type AnalyticsScope, isInWindow } from './scope'

export interface OpenWork {
  activeTickets: number
  stuckTickets: number
  touchedSpaces: Set<string>
}

export interface TicketFigures {
  /** Tickets of the window by assignee, deleted ones too. */
  assigned: Map<string, number>
  activeAssignees: { current: Set<string>; previous: Set<string> }
  openByProject: Map<string, number>
  openWork: Map<string, OpenWork>
  /** Completions of the window by who moved the ticket. */
  completed: Map<string, number>
  /** Those by somebody, in each project. */
  completedByProject: Map<string, { current: number; previous: number }>
  completedPerDay: Map<string, number>
  flow: Flow
  userNames: Map<string, string>
}

export async function readTicketFigures(
  scope: AnalyticsScope,
  previous: AnalyticsScope,
  now: Date,
): Promise<TicketFigures> {
  const { jiraConnectionId, jiraProjectIds } = scope
  const isEmpty = !jiraConnectionId || !jiraProjectIds.length
  const statuses = isEmpty ? new Map<string, StatusEntry>() : listStatusEntries(jiraConnectionId)
  const users = isEmpty ? [] : listJiraUsersFromDb(jiraConnectionId)
  const figures: TicketFigures = {
    assigned: new Map(),
    activeAssignees: { current: new Set(), previous: new Set() },
    openByProject: new Map(),
    openWork: new Map(),
    completed: new Map(),
    completedByProject: new Map(),
    completedPerDay: new Map(),
    flow: new Flow(scope, statuses, now),
    userNames: new Map(users.map(({ id, displayName }) => [id, displayName])),
  }
  if (isEmpty) return figures

  const tickets = new Map<string, TicketOfFlow>()
  const isStuck = stuckBefore(now)
  /** Tickets that moved after the window, by who has them: only their moves tell whether they did so within it, too. */
  const movedLater = new Map<string, TicketRow>()
  await readTicketRows(jiraConnectionId, jiraProjectIds, scope.since, row => {
    const [, , id, key, projectId, statusId, assigneeId, updatedAt, isLive, lastMoveAt] = row
    const ticket = figures.flow.ticket(key, projectId, figures.userNames.get(assigneeId ?? ''), isLive === 1)
    tickets.set(id, ticket)
    if (assigneeId) {
      const isCounted = countAssignee(figures, row, scope, previous)
      if (!isCounted && lastMoveAt && lastMoveAt > scope.until) movedLater.set(id, row)
    }
    if (!isLive) return
    figures.flow.begin(ticket, row)
    const { category = 'todo' } = statuses.get(statusId) ?? {}
    if (category === 'done') return
    countOne(figures.openByProject, projectId)
    const isWaiting = !lastMoveAt && category === 'todo'
    if (assigneeId)
      countOpenWork(figures, assigneeId, projectId, !isWaiting && isStuck(lastMoveAt ?? updatedAt))
  })

  const period = { since: previous.since, allSince: scope.since, until: scope.until }
  await readMoveRows(jiraConnectionId, period, move => {
    const [at, , ticketId, toStatusId, toCategory, isCompletion, actorId] = move
    const ticket = tickets.get(ticketId)
    if (!ticket) return
    if (isCompletion) countCompletion(figures, at, actorId, ticket.projectId, scope, previous)
    if (!isInWindow(at, scope)) return
    if (ticket.isLive) figures.flow.move(ticket, toStatusId, toCategory, at)
    const row = movedLater.size ? movedLater.get(ticketId) : undefined
    if (row && movedLater.delete(ticketId)) countCurrentAssignee(figures, row)
  })
  return figures
}

function stuckBefore(now: Date): (lastMoveAt: string) => boolean {
  const limit = new Date(now.getTime() - STUCK_DAYS * DAY_MS).toISOString()
  return lastMoveAt => lastMoveAt < limit
}

/** For a ticket that was changed or moved within a period, as far as its row tells. */
function countAssignee(
  figures: TicketFigures,
  row: TicketRow,
  scope: AnalyticsScope,
  previous: AnalyticsScope,
): boolean {
  const [, , , , , , assigneeId, updatedAt, isLive, lastMoveAt, , , stoodInSince] = row
  const isIn = (window: AnalyticsScope, movedAt: string | null) =>
    isInWindow(updatedAt, window) || (movedAt !== null && isInWindow(movedAt, window))
  if (isLive && isIn(previous, stoodInSince)) figures.activeAssignees.previous.add(assigneeId!)
  if (!isIn(scope, lastMoveAt)) return false
  countCurrentAssignee(figures, row)
  return true
}

function countCurrentAssignee({ assigned, activeAssignees }: TicketFigures, row: TicketRow): void {
  const [, , , , , , assigneeId, , isLive] = row
  countOne(assigned, assigneeId!)
  if (isLive) activeAssignees.current.add(assigneeId!)
}

function countOpenWork(
  { openWork }: TicketFigures,
  assigneeId: string,
  projectId: string,
  isStuck: boolean,
): void {
  let work = openWork.get(assigneeId)
  if (!work) {
    work = { activeTickets: 0, stuckTickets: 0, touchedSpaces: new Set() }
    openWork.set(assigneeId, work)
  }
  work.activeTickets += 1
  work.touchedSpaces.add(projectId)
  if (isStuck) work.stuckTickets += 1
}

function countCompletion(
  { completed, completedByProject, completedPerDay }: TicketFigures,
  at: string,
  actorId: string | null,
  projectId: string,
  scope: AnalyticsScope,
  previous: AnalyticsScope,
): void {
  const isCurrent = isInWindow(at, scope)
  if (isCurrent) countOne(completedPerDay, at.slice(0, 10))
  if (!actorId) return
  if (isCurrent) countOne(completed, actorId)
  let ofProject = completedByProject.get(projectId)
  if (!ofProject) {
    ofProject = { current: 0, previous: 0 }
    completedByProject.set(projectId, ofProject)
  }
  if (isCurrent) ofProject.current += 1
  if (isInWindow(at, previous)) ofProject.previous += 1
}

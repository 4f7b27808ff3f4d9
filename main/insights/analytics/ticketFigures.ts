import {
  listStatusEntries,
  readMoveRows,
  readTicketRows,
  type StatusEntry,
  type TicketRow,
} from '../../store/insights/analyticsRows'
import { listJiraUsersFromDb } from '../../store/jira/jiraUsers'
import { DAY_MS, STUCK_DAYS } from '../periods'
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
  await readTicketRows(jiraConnectionId, jiraProjectIds, scope.since, row => {
    const [, , id, key, projectId, statusId, assigneeId, updatedAt, isLive, lastMoveAt] = row
    const ticket = figures.flow.ticket(key, projectId, figures.userNames.get(assigneeId ?? ''), isLive === 1)
    tickets.set(id, ticket)
    if (assigneeId) countAssignee(figures, row, scope, previous)
    if (!isLive) return
    figures.flow.begin(ticket, row)
    if (statuses.get(statusId)?.category === 'done') return
    countOne(figures.openByProject, projectId)
    if (assigneeId) countOpenWork(figures, assigneeId, projectId, isStuck(lastMoveAt ?? updatedAt))
  })

  const period = { since: previous.since, allSince: scope.since, until: scope.until }
  await readMoveRows(jiraConnectionId, period, move => {
    const [at, , ticketId, toStatusId, toCategory, isCompletion, actorId] = move
    const ticket = tickets.get(ticketId)
    if (!ticket) return
    if (isCompletion) countCompletion(figures, at, actorId, ticket.projectId, scope, previous)
    if (ticket.isLive && isInWindow(at, scope)) figures.flow.move(ticket, toStatusId, toCategory, at)
  })
  return figures
}

function stuckBefore(now: Date): (lastMoveAt: string) => boolean {
  const limit = new Date(now.getTime() - STUCK_DAYS * DAY_MS).toISOString()
  return lastMoveAt => lastMoveAt < limit
}

function countAssignee(
  { assigned, activeAssignees }: TicketFigures,
  [, , , , , , assigneeId, updatedAt, isLive]: TicketRow,
  scope: AnalyticsScope,
  previous: AnalyticsScope,
): void {
  if (isInWindow(updatedAt, scope)) {
    countOne(assigned, assigneeId!)
    if (isLive) activeAssignees.current.add(assigneeId!)
  }
  if (isLive && isInWindow(updatedAt, previous)) activeAssignees.previous.add(assigneeId!)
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

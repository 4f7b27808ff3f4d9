/*
 * Reads tickets and then their status moves, each in one pass, and counts both into a single
 * `TicketFigures` object that the callbacks fill as rows arrive. The ticket pass must finish
 * first: the moves are matched to the tickets it remembers, and some assignees can be counted only
 * once a move inside the window turns up. Live tickets and their moves are also fed to the `Flow`,
 * from which the heatmaps are built later. Deleted tickets still count as assigned or completed,
 * but not as open work.
 */
import { DAY_MS } from '../../../shared/dayMs'
import {
  listStatusEntries,
  type MoveRow,
  readMoveRows,
  readTicketRows,
  type StatusEntry,
  type TicketRow,
} from '../../store/insights/analyticsRows'
import { listJiraUsersFromDb } from '../../store/jira/jiraUsers'
import { STUCK_DAYS } from '../periods'
import { countOne } from './commitFigures'
import { Flow, type TicketOfFlow } from './Flow'
import { type AnalyticsScope, type AnalyticsWindow, isInWindow } from './scope'

export interface OpenWork {
  activeTickets: number
  stuckTickets: number
  /**
   * A set, so three tickets in two spaces count as 3 active tickets and 2 spaces.
   */
  touchedSpaces: Set<string>
}

export interface TicketFigures {
  /** By assignee: how many of their tickets were changed or moved in the window, deleted ones too. */
  assigned: Map<string, number>
  /**
   * Sets of user ids, since a person with several tickets is one active assignee. Only live
   * tickets put someone here.
   */
  activeAssignees: { current: Set<string>; previous: Set<string> }
  openByProject: Map<string, number>
  /** By assignee. */
  openWork: Map<string, OpenWork>
  /** By whoever moved the tickets: how many they completed in the window. */
  completed: Map<string, number>
  /** Completions in each project, without those of which nobody knows who made them. */
  completedByProject: Map<string, { current: number; previous: number }>
  /** By day, "YYYY-MM-DD". */
  completedPerDay: Map<string, number>
  /**
   * Filled but not finished; that is left to whoever builds the heatmaps.
   */
  flow: Flow
  userNames: Map<string, string>
}

interface Windows {
  current: AnalyticsWindow
  previous: AnalyticsWindow
}

export async function readTicketFigures(
  scope: AnalyticsScope,
  previous: AnalyticsScope,
  now: Date,
): Promise<TicketFigures> {
  const { jiraConnectionId, jiraProjectIds } = scope
  // Without a connection or projects nothing is read, and the caller gets the same object with
  // empty maps, so it needs no special case.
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

  const windows: Windows = { current: scope, previous }
  const tickets = new Map<string, TicketOfFlow>()
  const stuckBefore = new Date(now.getTime() - STUCK_DAYS * DAY_MS).toISOString()
  /**
   * The assignees of tickets that last moved after the window, by ticket id. Whether such a ticket also moved within
   * the window is only known once all moves are read.
   */
  const movedLater = new Map<string, string>()
  await readTicketRows(jiraConnectionId, jiraProjectIds, scope.since, row => {
    const { id, key, projectId, statusId, assigneeId, updatedAt, isLive, lastMoveAt } = row
    const assignee = figures.userNames.get(assigneeId ?? '')
    // The flow is given a display name, which is undefined for a ticket without an assignee or
    // with an unknown one. The counts below go by the id instead.
    const ticket = figures.flow.ticket({ key, projectId, isLive, assignee })
    tickets.set(id, ticket)
    if (assigneeId) {
      const isCounted = countAssignee(figures, assigneeId, row, windows)
      // The row tells just the last move, and this one lies past the window, so an earlier move
      // inside it may be hidden. A ticket that was already counted is kept out, or the move pass
      // would count it twice.
      if (!isCounted && lastMoveAt && lastMoveAt > scope.until) movedLater.set(id, assigneeId)
    }
    // Comes after the assignee count, which includes deleted tickets, and before the flow and the
    // open work, which don't.
    if (!isLive) return
    figures.flow.begin(ticket, row)
    const { category = 'todo' } = statuses.get(statusId) ?? {}
    if (category === 'done') return
    countOne(figures.openByProject, projectId)
    if (!assigneeId) return
    const isBegun = lastMoveAt !== null || category !== 'todo'
    const isStuck = isBegun && (lastMoveAt ?? updatedAt) < stuckBefore
    countOpenWork(figures, assigneeId, projectId, isStuck)
  })

  // Reaches back to the start of the earlier window because completions are counted for both.
  const period = { since: previous.since, allSince: scope.since, until: scope.until }
  await readMoveRows(jiraConnectionId, period, move => {
    // The moves are requested for the whole connection, without project ids, so those of tickets
    // that were not read are skipped here.
    const ticket = tickets.get(move.ticketId)
    if (!ticket) return
    // Has to stand before the window check below, which would drop the completions of the earlier
    // window.
    if (move.isCompletion) countCompletion(figures, ticket.projectId, move, windows)
    if (!isInWindow(move.at, scope)) return
    if (ticket.isLive) figures.flow.move(ticket, move)
    const assigneeId = movedLater.get(move.ticketId)
    if (!assigneeId) return
    countCurrentAssignee(figures, assigneeId, ticket.isLive)
    // The first move inside the window counts the ticket; removing the entry keeps its further
    // moves from counting it again.
    movedLater.delete(move.ticketId)
  })
  return figures
}

/**
 * Counts a ticket for its assignee in each window in which it was last updated or, as far as its row tells, moved.
 * Answers whether it was counted in the current one.
 */
function countAssignee(
  figures: TicketFigures,
  assigneeId: string,
  { updatedAt, isLive, lastMoveAt, moveBefore }: TicketRow,
  { current, previous }: Windows,
): boolean {
  const isActiveIn = (window: AnalyticsWindow, movedAt: string | null | undefined) =>
    isInWindow(updatedAt, window) || (!!movedAt && isInWindow(movedAt, window))
  // The two windows are judged separately, so one ticket can make its assignee active in both. The
  // earlier window looks at `moveBefore`, the current one at `lastMoveAt`.
  if (isLive && isActiveIn(previous, moveBefore?.at)) figures.activeAssignees.previous.add(assigneeId)
  if (!isActiveIn(current, lastMoveAt)) return false
  countCurrentAssignee(figures, assigneeId, isLive)
  return true
}

function countCurrentAssignee(
  { assigned, activeAssignees }: TicketFigures,
  assigneeId: string,
  isLive: boolean,
): void {
  countOne(assigned, assigneeId)
  if (isLive) activeAssignees.current.add(assigneeId)
}

/**
 * Expects a ticket that is live, assigned and not done, which the caller has checked. A stuck
 * ticket is counted as active too.
 */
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
  projectId: string,
  { at, actorId }: MoveRow,
  { current, previous }: Windows,
): void {
  const isCurrent = isInWindow(at, current)
  // Stands before the check for an actor, so the daily counts include completions that nobody is
  // known to have made, and can add up to more than the totals by person or project.
  if (isCurrent) countOne(completedPerDay, at.slice(0, 10))
  if (!actorId) return
  if (isCurrent) countOne(completed, actorId)
  // The entry is made on the first completion with a known actor, so a project that has none is
  // missing from the map.
  let ofProject = completedByProject.get(projectId)
  if (!ofProject) {
    ofProject = { current: 0, previous: 0 }
    completedByProject.set(projectId, ofProject)
  }
  if (isCurrent) ofProject.current += 1
  if (isInWindow(at, previous)) ofProject.previous += 1
}

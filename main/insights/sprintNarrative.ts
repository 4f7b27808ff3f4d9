import { DAY_MS } from '../../shared/dayMs'
import type { SprintNarrative } from '../../shared/insights/insights'
import { round } from '../../shared/insights/round'
import type { Sprint } from '../../shared/jira/jiraProjects'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { listMergeRequestsOfTickets } from '../store/gitlab/mergeRequests'
import {
  codeEvidenceByTicket,
  findSprintBefore,
  listSprintTicketRows,
  listTicketsMovedOn,
  type MovedOnTicket,
  type SprintTicketRow,
} from '../store/insights/sprintTickets'
import { listSprintsFromDb } from '../store/jira/sprints'
import { buildSprintNarrativeDiff } from './sprintNarrativeDiff'

const AT_RISK_DWELL_DAYS = 3

type Sections = SprintNarrative['sections']

/** What happened in a sprint, and how it compares with the one before. */
export function buildSprintNarrative(sprintId: string, now = new Date()): SprintNarrative {
  const sections = buildSprintNarrativeSections(sprintId, now)
  if (!sections) throw new Error('Sprint not found.')
  // A sprint that hasn't begun isn't compared: it would look slower than any other.
  const previousId = sections.sprint.state === 'future' ? undefined : findPreviousSprintId(sprintId)
  const previous = previousId ? buildSprintNarrativeSections(previousId, now) : undefined
  return { sections, diff: buildSprintNarrativeDiff(sections, previous) }
}

function findSprint(sprintId: string): Sprint | undefined {
  const connection = findConnectionForActiveWorkspace('jira')
  return connection && listSprintsFromDb(connection.id).find(({ id }) => id === sprintId)
}

export function buildSprintNarrativeSections(sprintId: string, now: Date): Sections | undefined {
  const sprint = findSprint(sprintId)
  if (!sprint) return undefined
  const { id, name, state, startsAt, endsAt, goal } = sprint
  const tickets = listSprintTicketRows(sprintId)
  const movedOn = listTicketsMovedOn(sprintId)
  const ticketIds = tickets.map(ticket => ticket.id)
  const commits = codeEvidenceByTicket(ticketIds)
  const mergeRequests = listMergeRequestsOfTickets(ticketIds)
  const done = tickets.filter(({ isDone }) => isDone)
  const unfinished = tickets.filter(({ isDone }) => !isDone)

  const carryOver = [...unfinished.map(withStatus), ...movedOn.map(withWhereabouts)]
  const addedAfterStart = [...tickets, ...movedOn]
    .filter(({ createdAt }) => startsAt && Date.parse(createdAt) > Date.parse(startsAt))
    .map(({ key, title, createdAt }) => ({ key, title, createdAt }))
  return {
    sprint: {
      id,
      name,
      state,
      ...(startsAt && { startsAt }),
      ...(endsAt && { endsAt }),
      ...(goal && { goal }),
    },
    shipped: done.map(({ id, key, title, assignee }) => ({
      key,
      title,
      ...(assignee && { assignee }),
      commitShas: commits.get(id) ?? [],
      mergeRequests: (mergeRequests.get(id) ?? [])
        .map(({ iid, state }) => ({ iid, state }))
        .sort((a, b) => a.iid - b.iid),
    })),
    addedAfterStart,
    carryOver,
    atRisk: unfinished
      .map(ticket => ({ ticket, days: (now.getTime() - waitsSince(ticket, startsAt)) / DAY_MS }))
      .filter(({ days }) => days >= AT_RISK_DWELL_DAYS)
      .sort((a, b) => b.days - a.days)
      .map(({ ticket, days }) => ({ ...withStatus(ticket), dwellDays: round(days, 1) })),
    load: measureLoad([...tickets, ...movedOn], commits),
    metrics: {
      total: tickets.length + movedOn.length,
      completed: done.length,
      addedAfterStart: addedAfterStart.length,
      carryOver: carryOver.length,
    },
  }
}

/**
 * Since when a ticket has waited. One that nobody has begun counts from the sprint's start on: before, it was in the
 * backlog.
 */
function waitsSince({ movedAt, isWaiting }: SprintTicketRow, sprintStart = movedAt): number {
  return isWaiting ? Math.max(Date.parse(movedAt), Date.parse(sprintStart)) : Date.parse(movedAt)
}

function withStatus({ key, title, status = 'Unknown' }: SprintTicketRow) {
  return { key, title, status }
}

function withWhereabouts({ key, title, sprint = 'the backlog' }: MovedOnTicket) {
  return { key, title, status: `moved on to ${sprint}` }
}

/**
 * How much each person had in the sprint. `commits` has none for tickets that moved on, since those may belong to the
 * next sprint.
 */
function measureLoad(
  tickets: readonly (Pick<SprintTicketRow, 'id' | 'assignee'> & { isDone?: 0 | 1 })[],
  commits: ReadonlyMap<string, string[]>,
): Sections['load'] {
  const people = new Map<string, Sections['load'][number]>()
  for (const { id, assignee: name = 'Unassigned', isDone = 0 } of tickets) {
    const person = people.get(name) ?? { name, ticketsCompleted: 0, ticketsTotal: 0, commits: 0 }
    people.set(name, person)
    person.ticketsTotal += 1
    person.ticketsCompleted += isDone
    person.commits += commits.get(id)?.length ?? 0
  }
  return [...people.values()].sort((a, b) => b.ticketsTotal - a.ticketsTotal)
}

/**
 * The project's sprint before this one. In Jira a sprint often starts shortly before the end that was planned for the
 * last one, so an end within a day after the start still counts as before.
 */
export function findPreviousSprintId(sprintId: string): string | undefined {
  const sprint = findSprint(sprintId)
  const anchor = Date.parse(sprint?.startsAt ?? sprint?.endsAt ?? '')
  if (!sprint || Number.isNaN(anchor)) return undefined
  return findSprintBefore(sprint, new Date(anchor + (sprint.startsAt ? DAY_MS : 0)).toISOString())
}

/*
 * Makes the sprints, tickets, boards and transitions that the work screens share. They refer to
 * one another by plain values: a ticket names its sprint as 'sprint-42', and columns and
 * transitions draw on the same sampleStatuses as the tickets. Dates are worked out from the
 * current time, for the sprints once when the module loads and for tickets on each call.
 */
import { DAY_MS } from '../../shared/dayMs'
import type { Board, Sprint } from '../../shared/jira/jiraProjects'
import type { Ticket } from '../../shared/jira/jiraTickets'
import { sampleTicket } from '../model/testing/sampleTicket'
import { sampleStatuses, sampleStories } from './sampleStories'

/**
 * A negative count lies ahead: daysAgo(-9) is nine days from now.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()
const source = { providerId: 'jira', externalId: '1', url: 'https://northgate.example' }

/** Waits as long as a service takes to answer. */
export const pause = () => new Promise<void>(resolve => setTimeout(resolve, 900))

/**
 * startsIn counts days from now and is negative for a sprint that has begun; the end is 11 days
 * after the start. Sprint 42 with -5 began five days ago and ends in six, as daysAgo(5 - 11) is
 * daysAgo(-6).
 */
const sprint = (number: number, state: Sprint['state'], startsIn: number, goal?: string): Sprint => ({
  id: `sprint-${number}`,
  source,
  projectId: 'pay',
  name: `PAY Sprint ${number}`,
  state,
  startsAt: daysAgo(-startsIn),
  endsAt: daysAgo(-startsIn - 11),
  goal,
})

/**
 * Keep the active sprint second, because the sprint report in the backlog section opens on
 * sampleSprints[1].
 */
export const sampleSprints = [
  sprint(41, 'closed', -19),
  sprint(
    42,
    'active',
    -5,
    'Settlement reports reconcile without manual fixes, and no refund is ever paid twice',
  ),
  sprint(43, 'future', 9, 'Merchants see why a payout is on hold'),
]

/** As many tickets as are asked for. When the sample stories run out, they are told again under further keys. */
export function sampleTickets(count = sampleStories.length): Ticket[] {
  return Array.from({ length: count }, (_, index) => {
    const story = sampleStories[index % sampleStories.length]!
    // Only the first telling of a story lies in a sprint.
    const sprintNumber = index < sampleStories.length ? story.sprint : undefined
    // Keys count down from PAY-1482, so 500 tickets end at PAY-983. Beyond 1482 tickets the start
    // is raised by the excess: 2000 tickets run from PAY-2000 down to PAY-1, which keeps the
    // numbers positive and distinct. Each ticket was updated six hours before the one above it.
    return sampleTicket({
      key: `PAY-${1482 - index + Math.max(0, count - 1482)}`,
      title: story.title,
      status: sampleStatuses[story.status],
      assignee: story.assignee,
      priority: story.priority,
      commentCount: story.commentCount ?? 0,
      customFields: { storyPoints: story.storyPoints },
      sprint: sprintNumber ? { id: `sprint-${sprintNumber}`, name: `PAY Sprint ${sprintNumber}` } : undefined,
      description: { format: 'markdown', body: story.description ?? '' },
      updatedAt: daysAgo(index / 4),
    })
  })
}

/**
 * The name doubles as the id, so names must differ within the board. Status ids are limited to the
 * keys of sampleStatuses, and a misspelt one fails to compile.
 */
const column = (name: string, ...statusIds: (keyof typeof sampleStatuses)[]) => ({
  id: name,
  boardId: 'delivery',
  name,
  statusIds,
})

export const sampleBoards: Board[] = [
  {
    id: 'delivery',
    source,
    projectId: 'pay',
    name: 'Payments Core delivery',
    type: 'scrum',
    columns: [
      column('To Do', 'todo'),
      column('In Progress', 'doing'),
      column('In Review', 'review'),
      column('QA', 'qa'),
      column('Done', 'done'),
    ],
  },
  { id: 'support', source, projectId: 'pay', name: 'Support rota', type: 'kanban' },
]

/** The transitions that Jira would offer for any ticket. */
export const sampleTransitions = Object.values(sampleStatuses).map(to => ({
  id: to.id,
  name: `Move to ${to.name}`,
  to,
}))

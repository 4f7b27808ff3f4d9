/*
 * Splits the tickets into the sections that the queue shows. A single pass puts each ticket into
 * the bucket of its sprint or into the backlog; then the open sprints are sorted and each bucket
 * is ordered and counted. The lists passed in are not changed.
 */
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { countOf } from '../../../model/countOf'
import { sortBacklogTickets } from './sortBacklogTickets'
import { compareSprints, formatSprintSubtitle } from './sprints'

export interface BacklogSection {
  /** The sprint's id, or "backlog". */
  id: string
  kind: 'sprint' | 'backlog'
  title: string
  subtitle?: string
  /**
   * Set for sprints only; the backlog has no state, so its header shows no pill.
   */
  state?: Sprint['state']
  tickets: Ticket[]
  stats: BacklogStatusStats
}

/**
 * Tickets of any other category are in none of the three, so the sum can be smaller than the
 * number of tickets.
 */
export interface BacklogStatusStats {
  todo: number
  inProgress: number
  done: number
}

/** One section for each sprint that is not over, in their order, and the backlog last. */
export function buildBacklogSections(
  tickets: readonly Ticket[],
  sprints: readonly Sprint[],
): BacklogSection[] {
  const sprintById = new Map(sprints.map(sprint => [sprint.id, sprint]))
  // Closed sprints get a bucket as well. Their finished tickets are collected there and never
  // shown; without it they would be lost only by the optional push below.
  const planned = new Map<string, Ticket[]>(sprints.map(({ id }) => [id, []]))
  const backlog: Ticket[] = []
  for (const ticket of tickets) {
    // Undefined both for a ticket without a sprint and for one whose sprint isn't in the list;
    // either way it goes to the backlog.
    const sprint = ticket.sprint && sprintById.get(ticket.sprint.id)
    // What a sprint left unfinished is work to plan again.
    const leftOver = sprint?.state === 'closed' && ticket.status.category !== 'done'
    const bucket = sprint && !leftOver ? planned.get(sprint.id) : backlog
    bucket?.push(ticket)
  }

  // filter makes a new array, so sorting it in place leaves the caller's sprints as they were.
  const open = sprints.filter(({ state }) => state !== 'closed').sort(compareSprints)
  return [
    ...open.map(sprint => ({
      id: sprint.id,
      kind: 'sprint' as const,
      title: sprint.name,
      subtitle: formatSprintSubtitle(sprint),
      state: sprint.state,
      ...fillSection(planned.get(sprint.id) ?? []),
    })),
    {
      id: 'backlog',
      kind: 'backlog',
      title: 'Backlog',
      subtitle: countOf(backlog.length, 'issue'),
      ...fillSection(backlog),
    },
  ]
}

/**
 * Counts and rows come from the same bucket, so a section's numbers can't drift from what it
 * lists.
 */
function fillSection(tickets: readonly Ticket[]): Pick<BacklogSection, 'tickets' | 'stats'> {
  return { tickets: sortBacklogTickets(tickets), stats: countBacklogStatusStats(tickets) }
}

export function countBacklogStatusStats(tickets: readonly Ticket[]): BacklogStatusStats {
  const stats = { todo: 0, inProgress: 0, done: 0 }
  for (const { status } of tickets) {
    if (status.category === 'todo') stats.todo++
    else if (status.category === 'in_progress') stats.inProgress++
    else if (status.category === 'done') stats.done++
  }
  return stats
}

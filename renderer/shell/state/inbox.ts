/*
 * Sorts tickets into the inbox's lists and gathers the people they are assigned to. The clock
 * isn't read here: the caller passes `now`, which lets it decide how often the lists are worked
 * out. Each list is filtered from all tickets, so a ticket may be in several, and the sorting
 * leaves the given array as it was.
 */
import { DAY_MS } from '../../../shared/dayMs'
import type { Person, Ticket } from '../../../shared/jira/jiraTickets'
import { parseTime } from '../../model/parseTime'

const HOUR = 3_600_000
const STUCK_THRESHOLD_DAYS = 3
const RECENT_WINDOW_HOURS = 48
const MOST_RECENT = 15

export interface InboxSections {
  mine: Ticket[]
  recentlyChanged: Ticket[]
  stuckInProgress: Ticket[]
}

export function buildInboxSections(
  tickets: Ticket[],
  myJiraUserId: string | undefined,
  now: number,
): InboxSections {
  const recentFrom = now - RECENT_WINDOW_HOURS * HOUR
  // With `now` at noon on 10 March, recent starts at noon on 8 March and stuck ends at noon on 7
  // March. A ticket updated between the two is neither.
  const stuckBefore = now - STUCK_THRESHOLD_DAYS * DAY_MS
  // Where this gives undefined, the filters fall back to 0, which is long before the recent
  // window, and to `stuckBefore`, which isn't earlier than itself. Such a ticket is neither recent
  // nor stuck.
  const updated = (ticket: Ticket) => parseTime(ticket.updatedAt)
  return {
    mine: tickets
      .filter(
        ({ assignee, status }) => myJiraUserId && assignee?.id === myJiraUserId && status.category !== 'done',
      )
      .sort(byUpdatedDesc),
    recentlyChanged: tickets
      .filter(ticket => (updated(ticket) ?? 0) >= recentFrom)
      .sort(byUpdatedDesc)
      .slice(0, MOST_RECENT),
    stuckInProgress: tickets
      .filter(
        ticket => ticket.status.category === 'in_progress' && (updated(ticket) ?? stuckBefore) < stuckBefore,
      )
      .sort((a, b) => byUpdatedDesc(b, a)),
  }
}

/** Times are UTC text throughout, so they compare as text. */
export function byUpdatedDesc(a: Ticket, b: Ticket): number {
  return a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0
}

/** Everyone who has a ticket, by name. */
export function listAssigneeOptions(tickets: Ticket[]): Person[] {
  const people = new Map<string, Person>()
  for (const { assignee } of tickets) {
    // The first ticket that names a person decides which entry is kept for that id.
    if (assignee && !people.has(assignee.id)) people.set(assignee.id, assignee)
  }
  return [...people.values()].sort((a, b) => a.displayName.localeCompare(b.displayName))
}

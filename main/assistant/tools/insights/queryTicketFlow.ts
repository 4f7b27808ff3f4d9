/*
 * Works out from stored status moves how long tickets stay in each status or with each person, how
 * many were finished and which are stuck. One list of moves feeds all three figures, and the code
 * relies on it being grouped by ticket with the oldest move first, since it compares neighbours.
 * Times are compared as ISO text in UTC, where text order is time order. Without any moves the
 * answer falls back to counts of tickets as they stand.
 */
import { DAY_MS } from '../../../../shared/dayMs'
import { round } from '../../../../shared/insights/round'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { type FlowEvent, readStatusEventsForFlow } from '../../../store/jira/statusEvents'
import {
  countDoneTicketsUpdatedWithin,
  countTicketsByStatusCategoryForScope,
} from '../../../store/jira/ticketQueries'
import { oneOf, requiredText, text } from '../parameters'
import { median } from '../statistics'
import { defineTool } from '../tool'
import { findJiraProjectId } from './findProject'
import { readBounds } from './timeBounds'

const STUCK_OUTLIER_LIMIT = 10

/**
 * Both ends are set here, unlike in the result of readBounds, where either may be missing.
 */
interface Window {
  since: string
  until: string
}

export const queryTicketFlow = defineTool({
  name: 'query_ticket_flow',
  description:
    'Flow metrics from status-change history: average/median days per status, tickets completed in a window, and stuck outliers. Use for cycle-time, throughput, and bottleneck questions.',
  parameters: {
    since: requiredText('ISO date — start of the window.'),
    until: text('ISO date — end of the window (default: now).'),
    projectId: text(),
    groupBy: oneOf('status', 'assignee'),
  },
  async run({ since, until = new Date().toISOString(), groupBy = 'status', ...input }, { context }) {
    const connectionId = findConnectionForActiveWorkspace('jira')?.id
    if (!connectionId) throw new Error('Jira is not connected.')
    // Text of spaces alone counts as missing too.
    if (!since.trim()) throw new Error('since is required (ISO date).')
    const bounds = readBounds({ since: since.trim(), until }) as Window
    const now = new Date().toISOString()
    // The window may end later today, but no ticket has waited for longer than until now.
    if (bounds.until > now) bounds.until = now
    // A project named by the model replaces the one of the current scope.
    const projectId = input.projectId ? findJiraProjectId(input.projectId) : context.ticketScope.projectId
    // Read without the window's bounds, because a stay inside the window may have begun with a
    // move before it.
    const events = await readStatusEventsForFlow(connectionId, projectId)
    // Repeats the window as it was asked, not the capped bounds that the figures use.
    const asked = { window: { since, until }, groupBy }
    if (!events.length) return { ...asked, ...describeSnapshot({ connectionId, projectId }, bounds) }
    // Runs over the whole list so that place - 1 is the ticket's real previous move, even if that
    // lies before the window. For the first move it gives undefined.
    const completed = events.filter(
      (event, place) =>
        isCompletion(event, events[place - 1]) &&
        event.createdAt >= bounds.since &&
        event.createdAt <= bounds.until,
    )
    // A ticket that was reopened and finished again within the window has two completions but
    // counts once.
    return {
      ...asked,
      groups: summarizeStays(events, bounds, groupBy),
      ticketsCompletedInWindow: new Set(completed.map(({ ticketKey }) => ticketKey)).size,
      stuckOutliers: listStuck(events, bounds),
    }
  },
})

/** Whether the ticket was finished by this move. From one done status to another, as on a release day, it wasn't. */
function isCompletion({ ticketId, toStatusCategory }: FlowEvent, before: FlowEvent | undefined): boolean {
  // The ticket has to be the same, or the last move of the ticket listed before would count as
  // this one's past.
  const wasDone = before?.ticketId === ticketId && before.toStatusCategory === 'done'
  return toStatusCategory === 'done' && !wasDone
}

/** How long tickets stayed in a status, or with a person, as far as that lies within the window. Longest first. */
function summarizeStays(
  events: readonly FlowEvent[],
  { since, until }: Window,
  groupBy: 'status' | 'assignee',
) {
  const staysByGroup = new Map<string, number[]>()
  for (const [place, event] of events.entries()) {
    // A finished ticket stays with its last person, who needs no more time for it.
    if (groupBy === 'assignee' && event.toStatusCategory === 'done') continue
    // A stay ends with the ticket's next move. If the next entry belongs to another ticket, or
    // there is none, the stay runs to the end of the window.
    const next = events[place + 1]
    const left = next?.ticketId === event.ticketId ? next.createdAt : until
    // Cuts the stay to the window. With a window from March 1 to March 10, a ticket that came into
    // a status on February 27 and left it on March 4 counts 3 days, from March 1.
    const from = event.createdAt > since ? event.createdAt : since
    const to = left < until ? left : until
    // Stays wholly outside the window end up with no length or a negative one and would distort
    // the averages.
    if (to <= from) continue
    const group = groupBy === 'assignee' ? (event.assigneeName ?? 'Unassigned') : event.toStatus
    const stays = staysByGroup.get(group) ?? []
    staysByGroup.set(group, stays)
    stays.push((Date.parse(to) - Date.parse(from)) / DAY_MS)
  }
  // A group exists only once it has a stay, so the division is never by zero. Stays of 1, 2 and 9
  // days give an average of 4 and a median of 2.
  return [...staysByGroup]
    .map(([group, stays]) => ({
      group,
      segments: stays.length,
      avgDays: round(stays.reduce((sum, days) => sum + days, 0) / stays.length, 2),
      medianDays: round(median(stays), 2),
    }))
    .sort((a, b) => b.avgDays - a.avgDays)
}

/** The open tickets that have not moved for longest. */
function listStuck(events: readonly FlowEvent[], { until }: Window) {
  // Only a ticket's last move tells where it stands now. The wait is counted from that move even
  // if it came before the window began, unlike the stays above.
  return events
    .filter(
      ({ ticketId, toStatusCategory, createdAt }, place) =>
        events[place + 1]?.ticketId !== ticketId && toStatusCategory !== 'done' && createdAt < until,
    )
    .map(({ ticketKey, toStatus, assigneeName, createdAt }) => ({
      ticketKey,
      status: toStatus,
      assignee: assigneeName,
      daysInStatus: round((Date.parse(until) - Date.parse(createdAt)) / DAY_MS, 2),
    }))
    .sort((a, b) => b.daysInStatus - a.daysInStatus)
    .slice(0, STUCK_OUTLIER_LIMIT)
}

/** What can be said of tickets as they stand, where nothing is known of their moves. */
function describeSnapshot(scope: { connectionId: string; projectId?: string }, { since, until }: Window) {
  const counts = countTicketsByStatusCategoryForScope(scope)
  // Done tickets are taken out before the sum: with 4 to do, 3 in progress and 9 done,
  // activeTickets is 7.
  counts.delete('done')
  // Keeps the fields of the full answer, so the zeros need historyCoverage and the error to show
  // that they stand for missing history.
  return {
    groups: [],
    ticketsCompletedInWindow: 0,
    stuckOutliers: [],
    historyCoverage: { statusEventsCached: 0, usableForVelocity: false },
    currentSnapshotFallback: {
      doneTicketsUpdatedInWindow: countDoneTicketsUpdatedWithin(scope, since, until),
      activeTickets: [...counts.values()].reduce((sum, count) => sum + count, 0),
      note: 'These are current-cache snapshot counts based on ticket status/updatedAt, not actual completion transitions. Use them only as a fallback.',
    },
    error:
      'No Jira status-change history is cached for this scope. Jira sync should fetch changelog history; if a full sync just completed, the changelog phase likely failed or was skipped.',
  }
}

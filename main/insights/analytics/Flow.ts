import { DAY_MS } from '../../../shared/dayMs'
import type { AnalyticsFlowSample } from '../../../shared/insights/analytics'
import type { StatusEntry, StatusMove, TicketRow } from '../../store/insights/analyticsRows'
import type { AnalyticsWindow } from './scope'

/** How many of its longest stays a group names. */
const SAMPLES = 3

/** How long tickets were in one status, with one person or in one space. */
export interface FlowGroup {
  label: string
  /** What kind of status it is; absent for people and spaces. */
  category?: string
  /** How long each stay was. */
  days: number[]
  /** The longest stays, longest first. */
  longest: AnalyticsFlowSample[]
}

export interface TicketOfFlow {
  key: string
  projectId: string
  isLive: boolean
  assignee: FlowGroup
  space: FlowGroup
  /** The status that the moves told so far have brought the ticket to; absent while it is done. */
  status?: FlowGroup
  /** When the ticket came into that status, in milliseconds; absent before its first move. */
  since?: number
}

interface NewTicket {
  key: string
  projectId: string
  isLive: boolean
  /** The assignee's name. */
  assignee?: string
}

/**
 * The time that live tickets spent in statuses that aren't done, within a window. It has to be told of the moves in
 * their order, oldest first. Of each stay it keeps only the length, since there may be very many.
 */
export class Flow {
  readonly statuses = new Map<string, FlowGroup>()
  readonly assignees = new Map<string, FlowGroup>()
  readonly spaces = new Map<string, FlowGroup>()
  /** Whether any live ticket has ever moved. */
  hasHistory = false
  private readonly since: number
  private readonly until: number
  /** Every ticket that has moved, once, in the order of their first moves. */
  private moved: TicketOfFlow[] = []
  private readonly groupsById = new Map<string, FlowGroup>()

  constructor(
    window: AnalyticsWindow,
    private readonly statusEntries: ReadonlyMap<string, StatusEntry>,
    now: Date,
  ) {
    this.since = Date.parse(window.since)
    this.until = Math.min(Date.parse(window.until), now.getTime())
  }

  ticket({ key, projectId, isLive, assignee = 'Unassigned' }: NewTicket): TicketOfFlow {
    return {
      key,
      projectId,
      isLive,
      assignee: groupOf(this.assignees, assignee),
      space: groupOf(this.spaces, projectId),
    }
  }

  /** Puts the ticket into the status in which the window found it. */
  begin(ticket: TicketOfFlow, { lastMoveAt, moveBefore }: TicketRow): void {
    if (lastMoveAt !== null) this.hasHistory = true
    if (moveBefore) this.move(ticket, moveBefore)
  }

  move(ticket: TicketOfFlow, { at, toStatusId, toCategory }: StatusMove): void {
    const time = Date.parse(at)
    if (ticket.since === undefined) this.moved.push(ticket)
    else this.leave(ticket, ticket.since, time)
    ticket.since = time
    ticket.status = toCategory === 'done' ? undefined : this.groupOfStatus(toStatusId, toCategory)
  }

  /**
   * Statuses of the same name share a group. It is remembered by the status's id, because finding it by the name
   * each time would take twice as long.
   */
  private groupOfStatus(statusId: string, category: string): FlowGroup {
    let group = this.groupsById.get(statusId)
    if (!group) {
      group = groupOf(this.statuses, this.statusEntries.get(statusId)?.name ?? category, category)
      this.groupsById.set(statusId, group)
    }
    return group
  }

  /** To be called after the last move: all tickets stay where they are until the end of the window. */
  finish(): void {
    for (const ticket of this.moved) this.leave(ticket, ticket.since!, this.until)
    this.moved = []
  }

  /** Counts the part of a stay that lies within the window. */
  private leave({ key, status, assignee, space }: TicketOfFlow, since: number, at: number): void {
    const days = (Math.min(at, this.until) - Math.max(since, this.since)) / DAY_MS
    if (!status || !(days > 0)) return
    add(status, key, days)
    add(assignee, key, days)
    add(space, key, days)
  }
}

function groupOf(groups: Map<string, FlowGroup>, label: string, category?: string): FlowGroup {
  let group = groups.get(label)
  if (!group) {
    group = { label, category, days: [], longest: [] }
    groups.set(label, group)
  }
  return group
}

function add(group: FlowGroup, ticketKey: string, days: number): void {
  group.days.push(days)
  const { longest } = group
  if (longest.length === SAMPLES && days <= longest[SAMPLES - 1]!.days) return
  const shorter = longest.findIndex(sample => sample.days < days)
  longest.splice(shorter === -1 ? longest.length : shorter, 0, { ticketKey, days })
  if (longest.length > SAMPLES) longest.pop()
}

import { DAY_MS } from '../../../shared/dayMs'
import type { AnalyticsFlowSample } from '../../../shared/insights/analytics'
import type { StatusEntry, TicketRow } from '../../store/insights/analyticsRows'
import type { AnalyticsWindow } from './scope'

const SAMPLES = 3

/** How long tickets were in one status, with one person or in one space. */
export interface FlowGroup {
  label: string
  /** For a status. */
  category?: string
  days: number[]
  /** The longest ones, longest first. */
  longest: AnalyticsFlowSample[]
}

export interface TicketOfFlow {
  key: string
  projectId: string
  isLive: boolean
  assignee: FlowGroup
  space: FlowGroup
  /** Where the ticket is at this point of the reading, and since when; nowhere while it is done. */
  status?: FlowGroup
  since?: number
}

/**
 * The time that live tickets spent in statuses that aren't done, within a window. It is told of the moves in their
 * order, and keeps of each stay only its length.
 */
export class Flow {
  readonly statuses = new Map<string, FlowGroup>()
  readonly assignees = new Map<string, FlowGroup>()
  readonly spaces = new Map<string, FlowGroup>()
  hasHistory = false
  private readonly since: number
  private readonly until: number
  /** Each once, in the order of their first moves. */
  private moved: TicketOfFlow[] = []
  private readonly groupsById = new Map<string, FlowGroup>()

  constructor(
    window: AnalyticsWindow,
    private readonly known: ReadonlyMap<string, StatusEntry>,
    now: Date,
  ) {
    this.since = Date.parse(window.since)
    this.until = Math.min(Date.parse(window.until), now.getTime())
  }

  ticket(key: string, projectId: string, assignee = 'Unassigned', isLive = true): TicketOfFlow {
    return {
      ...{ key, projectId, isLive },
      assignee: groupOf(this.assignees, assignee),
      space: groupOf(this.spaces, projectId),
    }
  }

  /** With the status in which the window found the ticket. */
  begin(ticket: TicketOfFlow, row: TicketRow): void {
    this.hasHistory ||= row[9] !== null
    const [, , , , , , , , , , stoodInId, category, since] = row
    if (stoodInId !== null) this.move(ticket, stoodInId, category!, since!)
  }

  move(ticket: TicketOfFlow, statusId: string, category: string, at: string): void {
    const time = Date.parse(at)
    if (ticket.since === undefined) this.moved.push(ticket)
    else this.leave(ticket, ticket.since, time)
    ticket.since = time
    ticket.status = category === 'done' ? undefined : this.groupOfStatus(statusId, category)
  }

  /** Statuses of one name are one group, and looking for it by the id alone takes half the time. */
  private groupOfStatus(statusId: string, category: string): FlowGroup {
    let group = this.groupsById.get(statusId)
    if (!group) {
      group = groupOf(this.statuses, this.known.get(statusId)?.name ?? category, category)
      this.groupsById.set(statusId, group)
    }
    return group
  }

  /** After the last move: everything stays where it is until the end of the window. */
  finish(): void {
    for (const ticket of this.moved) this.leave(ticket, ticket.since!, this.until)
    this.moved = []
  }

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

function add({ days: all, longest }: FlowGroup, ticketKey: string, days: number): void {
  all.push(days)
  if (longest.length === SAMPLES && days <= longest[SAMPLES - 1]!.days) return
  const place = longest.findIndex(sample => days > sample.days)
  longest.splice(place === -1 ? longest.length : place, 0, { ticketKey, days })
  if (longest.length > SAMPLES) longest.pop()
}

import { DAY_MS } from '../../shared/dayMs'
import type { Dice } from '../atlassian/dice'
import type { SiteSprint } from '../atlassian/siteData'
import { atWork } from './schedule'
import type { Ticket } from './ticket'

const MINUTE = 60_000

interface Setting {
  now: number
  dice: Dice
  /** Status names of the project, from the first to the last. */
  workflow: string[]
  sprint?: SiteSprint
  /** When the ticket would have been written, judging by its number. */
  written: number
}

export interface Story {
  created: number
  moves: { at: number; from: string; to: string }[]
  comments: number[]
  updated: number
}

function statusesPassed({ status, returned }: Ticket, workflow: string[]): string[] {
  const passed = workflow.slice(0, workflow.indexOf(status ?? workflow[0]!) + 1)
  const review = workflow.at(-2)!
  const at = passed.indexOf(review)
  return returned && at > 0 ? [...passed.slice(0, at + 1), workflow.at(-3)!, ...passed.slice(at)] : passed
}

/** The moment of the last move: as told, else somewhere in the sprint, so that work ends on every day of it. */
function lastMove(
  { moved, status, comments = [] }: Ticket,
  { now, dice, workflow, sprint }: Setting,
): number {
  if (moved !== undefined) return now - moved * DAY_MS
  if (!sprint?.startDate || !sprint.endDate) return now - (1 + dice.roll() * 4) * DAY_MS
  const start = Date.parse(sprint.startDate)
  if (sprint.state === 'active' && status !== workflow.at(-1)) {
    return Math.max(start, now - (0.2 + comments.length * 0.4 + dice.roll() * 0.8) * DAY_MS)
  }
  const end = Math.min(Date.parse(sprint.endDate), now)
  return start + (end - start) * (0.12 + 0.84 * dice.roll())
}

/** When a ticket was written, moved and talked about: in order, at working hours, and never after now. */
export function tellStory(ticket: Ticket, setting: Setting): Story {
  const { now, dice, workflow, written } = setting
  const passed = statusesPassed(ticket, workflow)
  const end = lastMove(ticket, setting)
  const work = (0.7 + (ticket.points ?? 3) * 0.45 * (0.7 + dice.roll() * 0.6)) * DAY_MS
  const begin = Math.max(end - work, Date.parse(setting.sprint?.startDate ?? '') || 0)
  const steps = passed.length - 1
  const created = atWork(Math.min(written, (steps ? begin : now) - 3 * 60 * MINUTE), now)

  let last = created
  const next = (time: number) => {
    last = Math.min(Math.max(atWork(time, now), last + (9 + dice.below(50)) * MINUTE), now - 2 * MINUTE)
    return last
  }
  const moves = passed.slice(1).map((to, index) => ({
    at: next(steps > 1 ? begin + ((end - begin) * index) / (steps - 1) : end),
    from: passed[index]!,
    to,
  }))
  const lastMoved = last
  const talk = ticket.comments ?? []
  const from = moves[0]?.at ?? created
  const open = moves.length > 0 && ticket.status !== workflow.at(-1) && ticket.moved === undefined
  // People talk about open tickets to this day, about the others until they are done or lie still.
  const until = open ? now - dice.roll() * DAY_MS : Math.max(lastMoved, from + 0.4 * DAY_MS * talk.length)
  last = from
  const comments = talk.map((_, index) => next(from + ((until - from) * (index + 0.9)) / talk.length))
  return { created, moves, comments, updated: Math.max(last, lastMoved) }
}

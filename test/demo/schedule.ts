import { DAY_MS } from '../../shared/dayMs'
import { instantOf, wallClockOf } from '../atlassian/accountTime'
import type { SiteSprint } from '../atlassian/siteData'

const MINUTE = 60_000
export const ZONE = 'Europe/Copenhagen'

const OPENS = 8.5 * 60 * MINUTE
const CLOSES = 17.5 * 60 * MINUTE

/** A moment of about that time, and before now, at which somebody would be at work: weekdays, 8:30 to 17:30. */
export function atWork(time: number, now: number): number {
  const clock = wallClockOf(time, ZONE)
  const today = wallClockOf(now, ZONE)
  const ofDay = clock % DAY_MS
  let day = clock - ofDay
  let closes = CLOSES
  if (day >= today - (today % DAY_MS)) {
    day = today - (today % DAY_MS)
    closes = Math.min(CLOSES, (today % DAY_MS) - 5 * MINUTE)
  }
  if (closes < OPENS + 30 * MINUTE) {
    day -= DAY_MS
    closes = CLOSES
  }
  const weekday = new Date(day).getUTCDay()
  if (weekday === 0 || weekday === 6) {
    day -= weekday === 0 ? 2 * DAY_MS : DAY_MS
    closes = CLOSES
  }
  return instantOf(day + OPENS + (closes - OPENS) * (ofDay / DAY_MS), ZONE)
}

export interface SprintPlan {
  name: string
  boardId: number
  firstId: number
  /** The number in the name of the oldest sprint. */
  number: number
  /** The goal of each sprint, from the oldest one on. */
  goals: string[]
  /** How many sprints come after the active one. */
  ahead: number
}

/** Sprints of two weeks each, the active one a little past its middle. */
export function planSprints(
  now: number,
  { name, boardId, firstId, number, goals, ahead }: SprintPlan,
): SiteSprint[] {
  const active = goals.length - 1 - ahead
  const first = new Date(wallClockOf(atWork(now - 8 * DAY_MS, now), ZONE)).setUTCHours(10, 0, 0, 0)
  const startOf = (index: number) =>
    new Date(instantOf(first + (index - active) * 14 * DAY_MS, ZONE)).toISOString()
  return goals.map((goal, index) => {
    const [startDate, endDate] = [startOf(index), startOf(index + 1)]
    return {
      id: firstId + index,
      name: `${name} ${number + index}`,
      state: index < active ? 'closed' : index === active ? 'active' : 'future',
      boardId,
      startDate,
      endDate,
      ...(index < active ? { completeDate: endDate } : {}),
      goal,
    }
  })
}

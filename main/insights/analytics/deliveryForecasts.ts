/*
 * Projects each space's active sprint to its end from the tickets completed so far and the pace of
 * the last seven days. Completion counts and sprints are fetched once for the connection and then
 * matched to the projects by id. `forecast` turns a sprint into numbers and notes, and
 * `forecastStatus` grades them by comparing the share done with the share of time over. A space
 * without a dated sprint still gets an entry, with status "unknown".
 */
import { DAY_MS } from '../../../shared/dayMs'
import type { AnalyticsForecast } from '../../../shared/insights/analytics'
import { round } from '../../../shared/insights/round'
import type { Project } from '../../../shared/jira/jiraProjects'
import {
  type ActiveSprint,
  countCompletedTickets,
  listActiveSprints,
} from '../../store/insights/analyticsRows'

const RECENT_DAYS = 7

/** Whether each space will finish its active sprint's tickets in time, as it stands now. */
export function queryDeliveryForecasts(
  connectionId: string,
  projects: readonly Project[],
  now: Date,
): AnalyticsForecast[] {
  if (!projects.length) return []
  const weekAgo = new Date(now.getTime() - RECENT_DAYS * DAY_MS)
  const recent = countCompletedTickets(connectionId, weekAgo.toISOString(), now.toISOString())
  const sprints = listActiveSprints(connectionId)
  return projects.map(({ id, key, name }) => ({
    projectId: id,
    key,
    name,
    basis: 'ticket_count',
    ...forecast(
      sprints.find(({ projectId }) => projectId === id),
      recent.get(id) ?? 0,
      now,
    ),
  }))
}

type Outlook = Omit<AnalyticsForecast, 'projectId' | 'key' | 'name' | 'basis'>

function forecast(sprint: ActiveSprint | undefined, recentThroughput: number, now: Date): Outlook {
  // Without both dates there is neither an elapsed share nor days left, so the ticket counts are
  // given as zero even if a sprint exists. The recent throughput is still passed on.
  if (!sprint?.startsAt || !sprint.endsAt)
    return {
      completed: 0,
      remaining: 0,
      total: 0,
      recentThroughput,
      status: 'unknown',
      coverageNotes: ['No active sprint with start and end dates is synced for this space.'],
    }
  const { total, completed } = sprint
  const remaining = Math.max(total - completed, 0)
  const elapsed = elapsedShare(sprint.startsAt, sprint.endsAt, now)
  // Stays at 0 once the sprint is over, so the projection then equals what is completed.
  const daysLeft = Math.max(0, (Date.parse(sprint.endsAt) - now.getTime()) / DAY_MS)
  // Assumes the recent daily pace goes on: 1 ticket completed, 1 in the last 7 days and 5 days
  // left give 1 + 1/7 * 5, shown as 1.7. The status is judged on the unrounded value.
  const projected = completed + (recentThroughput / RECENT_DAYS) * daysLeft
  const coverageNotes = ['Projection uses ticket count and recent completion rate.']
  if (total === 0) coverageNotes.push('No tickets are assigned to the active sprint.')
  if (recentThroughput === 0 && remaining > 0)
    coverageNotes.push('No completions in the last 7 days; projection may be conservative.')
  return {
    sprintId: sprint.id,
    sprintName: sprint.name,
    ...(elapsed !== undefined && { elapsedPercent: round(elapsed * 100) }),
    completed,
    remaining,
    total,
    recentThroughput,
    projectedCompletion: round(projected, 1),
    status: forecastStatus({ total, completed, projected, elapsed }),
    coverageNotes,
  }
}

/** The share of a sprint's time that is over, from 0 to 1; nothing when the sprint doesn't end after its start. */
export function elapsedShare(startsAt: string, endsAt: string, now: Date): number | undefined {
  const start = Date.parse(startsAt)
  const end = Date.parse(endsAt)
  // Written as a negation so that an unreadable date, which parses to NaN, also ends here.
  if (!(end > start)) return undefined
  return Math.min(1, Math.max(0, (now.getTime() - start) / (end - start)))
}

interface SprintProgress {
  total: number
  completed: number
  /** How many tickets will be completed at the sprint's end. */
  projected: number
  /** The share of the sprint's time that is over, from 0 to 1. */
  elapsed?: number
}

export function forecastStatus({
  total,
  completed,
  projected,
  elapsed,
}: SprintProgress): AnalyticsForecast['status'] {
  if (total === 0 || elapsed === undefined) return 'unknown'
  const done = completed / total
  const expected = projected / total
  // Either the projection or the progress so far is enough for a grade. At half time, 3 of 10 done
  // misses 0.9 * 0.5 = 0.45 and also 0.65 * 0.5 = 0.325, so a projection of 8 gives "watch"
  // through 0.8 >= 0.75, and one of 3 gives "at_risk". With nothing elapsed, 0 >= 0 makes a sprint
  // that has not begun "on_track".
  if (expected >= 1 || done >= 0.9 * elapsed) return 'on_track'
  if (expected >= 0.75 || done >= 0.65 * elapsed) return 'watch'
  return 'at_risk'
}

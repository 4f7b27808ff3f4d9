/*
 * Puts together the weekly figures of each selected Jira project. Completions, stuck tickets and
 * risk flags are each read once for the whole connection and then looked up by project id, so the
 * number of projects adds no queries here. The flags are those that earlier radar passes stored;
 * none are worked out here.
 */
import { DAY_MS } from '../../shared/dayMs'
import type { SpacePulse } from '../../shared/insights/insights'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { countCompletions, countStuckTickets } from '../store/insights/pulse'
import { listActiveRiskFlags, listProjectsOfFlags } from '../store/insights/riskFlags'
import { listSelectedProjectsFromDb } from '../store/jira/jiraProjects'
import { nextTurn } from '../store/nextTurn'
import { STUCK_DAYS } from './periods'
import { trendOf } from './trend'

/** How each selected space did in the last seven days, compared with the seven before. */
export async function buildPortfolioPulse(workspaceId: string, now: Date): Promise<SpacePulse[]> {
  const connection = findConnectionForActiveWorkspace('jira')
  if (!connection) return []
  const daysAgo = (days: number) => new Date(now.getTime() - days * DAY_MS).toISOString()
  // Both windows are seven days long and meet at daysAgo(7), which keeps the two counts
  // comparable.
  const lastWeek = countCompletions(connection.id, daysAgo(7), now.toISOString())
  const weekBefore = countCompletions(connection.id, daysAgo(14), daysAgo(7))
  await nextTurn()
  const stuck = countStuckTickets(connection.id, daysAgo(STUCK_DAYS))
  // One project id for each flag, repeats included, because riskFlagCount counts how often an id
  // occurs.
  const flaggedProjects = [...listProjectsOfFlags(listActiveRiskFlags(workspaceId, now)).values()]
  return listSelectedProjectsFromDb(connection.id).map(({ id, key, name }) => {
    const completedLast7d = lastWeek.get(id) ?? 0
    const completedPrev7d = weekBefore.get(id) ?? 0
    return {
      projectId: id,
      key,
      name,
      completedLast7d,
      completedPrev7d,
      velocityTrend: trendOf(completedLast7d, completedPrev7d),
      stuckCount: stuck.get(id) ?? 0,
      riskFlagCount: flaggedProjects.filter(projectId => projectId === id).length,
    }
  })
}

/*
 * Joins each space's ticket counts with its forecast and its gaps, and ranks the result. More gaps
 * come first; open tickets and then completed ones decide between equals.
 */
import type {
  AnalyticsForecast,
  AnalyticsRealityGap,
  AnalyticsSpaceLeaderboardRow,
  AnalyticsSpaceSummary,
} from '../../../shared/insights/analytics'

/** The spaces that need most attention first. */
export function buildSpaceLeaderboard(
  summaries: readonly AnalyticsSpaceSummary[],
  forecasts: readonly AnalyticsForecast[],
  realityGaps: readonly AnalyticsRealityGap[],
): AnalyticsSpaceLeaderboardRow[] {
  return summaries
    .map(({ projectId, key, name, completed, openTickets }) => {
      // Gaps about files have no `projectId` and so match no space.
      const gaps = realityGaps.filter(gap => gap.projectId === projectId)
      const status = forecasts.find(forecast => forecast.projectId === projectId)?.status ?? 'unknown'
      // The first gap in the given order wins, and the forecast is named just when there is no
      // gap. A space with neither has no `topConcern` at all.
      const concern = gaps[0]?.title ?? (status === 'at_risk' ? 'Delivery forecast is at risk' : undefined)
      return {
        projectId,
        key,
        name,
        openTickets,
        completed: completed.current,
        previousCompleted: completed.previous,
        trend: completed.trend,
        previousIsIncomplete: completed.previousIsIncomplete,
        riskCount: gaps.length,
        forecastStatus: status,
        ...(concern && { topConcern: concern }),
      }
    })
    .sort((a, b) => b.riskCount - a.riskCount || b.openTickets - a.openTickets || b.completed - a.completed)
}

/*
 * Lays out the analytics panels for one query result, in a fixed order from the overview down to
 * the two daily trends. It computes nothing and holds no state: each panel reads its part of the
 * result, and changes go back to the owner through callbacks.
 */
import type { AnalyticsQueryResult } from '../../../shared/insights/analytics'
import type { AskAgent } from './panels/AnalyticsPanel'
import { ContributorLoadPanel } from './panels/ContributorLoad'
import { DashboardOverview } from './panels/DashboardOverview'
import { FlowHeatmapPanel } from './panels/FlowHeatmapPanel'
import { ForecastPanel } from './panels/ForecastPanel'
import { AnomalyTimelinePanel, RealityGapPanel } from './panels/SignalPanels'
import { TrendChart } from './panels/TrendChart'

interface AnalyticsDashboardProps {
  result: AnalyticsQueryResult
  /**
   * Reaches only the contributor panel; the other panels get the result without it.
   */
  hideBots: boolean
  onHideBotsChange: (hideBots: boolean) => void
  onAskAgent?: AskAgent
}

export function AnalyticsDashboard({
  result,
  hideBots,
  onHideBotsChange,
  onAskAgent,
}: AnalyticsDashboardProps) {
  // Props that four of the panels take in the same form.
  const shown = { result, onAskAgent }
  // Both trend charts get these same bounds, so their time axes cover the same period.
  const { since, until } = result
  return (
    <div className="panels analytics-panels">
      <DashboardOverview result={result} />
      <ForecastPanel {...shown} />
      <FlowHeatmapPanel {...shown} />
      <RealityGapPanel {...shown} />
      <AnomalyTimelinePanel {...shown} />
      <ContributorLoadPanel
        rows={result.contributorLoad}
        hideBots={hideBots}
        onHideBotsChange={onHideBotsChange}
        onAskAgent={onAskAgent}
      />
      <TrendChart title="Commits per day" points={result.commitsPerDay} since={since} until={until} />
      <TrendChart
        title="Tickets completed per day"
        points={result.ticketsCompletedPerDay}
        since={since}
        until={until}
      />
    </div>
  )
}

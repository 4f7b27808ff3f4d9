/*
 * Renders the headline figures of a query result and, below them, a line for each Jira space. The
 * figures with a comparison go through SummaryMetricCard, which decides between a change and a
 * note that earlier figures are lacking. The space rows make the same decision for themselves, and
 * both draw the direction with TrendMark. Nothing here computes a change: delta, trend and
 * completeness come ready in the metric.
 */
import { TrendingDown, TrendingUp } from 'lucide-react'
import type { AnalyticsDeltaMetric, AnalyticsQueryResult } from '../../../../shared/insights/analytics'
import type { Trend } from '../../../../shared/insights/trend'
import { formatCount, trendTones } from '../model/formats'
import { AnalyticsPanel } from './AnalyticsPanel'

/**
 * Shared by the cards and the tooltips of the space rows, so that both say the same when the
 * earlier period cannot be compared.
 */
const NO_EARLIER_FIGURES = 'No earlier figures yet'

/**
 * Open tickets are a plain number without an earlier value, so that figure is written out here and
 * not as a SummaryMetricCard. The panel of spaces is left out altogether when there are none, in
 * place of showing an empty text.
 */
export function DashboardOverview({ result: { summary, spaceSummaries } }: { result: AnalyticsQueryResult }) {
  return (
    <>
      <dl className="qm-readouts analytics-figures" aria-label="Analytics overview">
        <SummaryMetricCard label="Commits" metric={summary.commits} />
        <SummaryMetricCard label="Completed tickets" metric={summary.ticketsCompleted} />
        <SummaryMetricCard label="Lines changed" metric={summary.linesChanged} />
        <SummaryMetricCard label="Active assignees" metric={summary.activeAssignees} />
        <div className="qm-readout">
          <dt className="qm-readout__label">Open tickets</dt>
          <dd className="qm-readout__value">{formatCount(summary.openTickets)}</dd>
          <dd className="qm-readout__note">Current scoped backlog</dd>
        </div>
      </dl>
      {spaceSummaries.length > 0 && (
        <AnalyticsPanel
          title="Spaces at a glance"
          subtitle="Completion and open work across the selected Jira scope."
        >
          {spaceSummaries.map(({ projectId, key, name, completed, openTickets }) => (
            <div key={projectId} className="qm-row">
              <span className="key analytics__key">{key}</span>
              <span className="analytics__name cut">{name}</span>
              <span
                className="analytics__figure number"
                data-tooltip={
                  completed.previousIsIncomplete
                    ? NO_EARLIER_FIGURES
                    : `${completed.current} completed vs ${completed.previous} prior`
                }
              >
                {!completed.previousIsIncomplete && <TrendMark trend={completed.trend} />}{' '}
                {formatCount(completed.current)} done
              </span>
              <span className="analytics__figure number muted">{formatCount(openTickets)} open</span>
            </div>
          ))}
        </AnalyticsPanel>
      )}
    </>
  )
}

interface SummaryMetricCardProps {
  label: string
  metric: AnalyticsDeltaMetric
  /**
   * Writes both the current value and the delta, so it must cope with negative numbers.
   */
  format?: (value: number) => string
}

/**
 * The incomplete flag is checked first, because a delta against a partly synced period would
 * mislead. After that the trend decides, not the delta: a flat trend reads "No change" whatever
 * the delta is. A delta of 3 that is not flat reads "+3 vs prior"; one of -4 brings its own sign
 * and reads "-4 vs prior". Of the trends, just "down" has a tone.
 */
export function SummaryMetricCard({
  label,
  metric: { current, delta, trend, previousIsIncomplete },
  format = formatCount,
}: SummaryMetricCardProps) {
  return (
    <div className="qm-readout">
      <dt className="qm-readout__label">{label}</dt>
      <dd className="qm-readout__value">{format(current)}</dd>
      {previousIsIncomplete ? (
        <dd
          className="qm-readout__note"
          data-tooltip="Syncs read 180 days back, a part at a time. Of the time before there are no figures."
        >
          {NO_EARLIER_FIGURES}
        </dd>
      ) : (
        <dd className="qm-readout__note" data-tone={trendTones[trend]}>
          <TrendMark trend={trend} />
          {trend === 'flat' ? 'No change' : `${delta > 0 ? '+' : ''}${format(delta)} vs prior`}
        </dd>
      )}
    </div>
  )
}

/**
 * Draws nothing for a flat trend, so callers can place it without a check of their own.
 */
function TrendMark({ trend }: { trend: Trend }) {
  if (trend === 'flat') return null
  // With flat gone, whatever is not "up" counts as down. A new trend value would need its own case
  // here.
  const Icon = trend === 'up' ? TrendingUp : TrendingDown
  return <Icon className="trend-mark" size={13} />
}

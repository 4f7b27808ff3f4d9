/*
 * Compares Jira spaces in a table, one row for each space in the order given. The rows bring
 * nearly everything they show; the concern is the exception, as it is looked up among the reality
 * gaps by project id. The gaps are therefore ordered by severity once for each render, before the
 * rows ask for theirs. A click on a space reports its project id to the parent, which decides what
 * to open.
 */
import './analyticsTable.css'
import type { AnalyticsRealityGap, AnalyticsSpaceLeaderboardRow } from '../../../../shared/insights/analytics'
import { gravestFirst } from '../../gravestFirst'
import { AnalyticsPanel } from './AnalyticsPanel'
import { ForecastStatus } from './ForecastPanel'

interface SpaceLeaderboardTableProps {
  rows: readonly AnalyticsSpaceLeaderboardRow[]
  /** The table shows the gravest gap of each space as its concern. */
  realityGaps: readonly AnalyticsRealityGap[]
  /**
   * Gets the project id and not the key that the button shows.
   */
  onDrillIn: (projectId: string) => void
}

export function SpaceLeaderboardTable({ rows, realityGaps, onDrillIn }: SpaceLeaderboardTableProps) {
  // The lookup below takes the first match, so it relies on this order. Without it a space would
  // show whichever of its gaps happens to come first.
  const gaps = gravestFirst(realityGaps, ({ severity }) => severity)
  // If a space has a medium and a high gap, `find` meets the high one first and its title is
  // shown. A space without a gap falls back to the row's own `topConcern`, and if that is missing
  // too, the cell reads "None".
  const concernOf = ({ projectId, topConcern }: AnalyticsSpaceLeaderboardRow) =>
    gaps.find(gap => gap.projectId === projectId)?.title ?? topConcern
  // The forecast cell reuses the pill of the forecast panel, so that a status has the same words
  // and tone in both places. The concern may be cut off in its cell; the tooltip holds it in full.
  return (
    <AnalyticsPanel
      title="Space leaderboard"
      subtitle="Throughput, open work, forecast, and active concerns by Jira space."
      empty={rows.length === 0 && 'No Jira spaces in this scope.'}
    >
      <table className="qm-table analytics-table space-table">
        <thead>
          <tr>
            <th>Space</th>
            <th className="number">Done</th>
            <th className="number">Open</th>
            <th>Forecast</th>
            <th className="number">Risks</th>
            <th>Concern</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(row => (
            <tr key={row.projectId}>
              <td>
                <button
                  type="button"
                  className="analytics-table__row two-lines"
                  onClick={() => onDrillIn(row.projectId)}
                >
                  <span className="key">{row.key}</span>
                  <span className="cut" data-tooltip={row.name}>
                    {row.name}
                  </span>
                </button>
              </td>
              <td className="number">{row.completed}</td>
              <td className="number">{row.openTickets}</td>
              <td>
                <ForecastStatus status={row.forecastStatus} />
              </td>
              <td className="number">{row.riskCount}</td>
              <td>
                <span className="cut" data-tooltip={concernOf(row)}>
                  {concernOf(row) ?? <span className="muted">None</span>}
                </span>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </AnalyticsPanel>
  )
}

/*
 * Shows how work is spread over people, as a short panel with meters and as a full table. Both
 * take the same rows and the same `hideBots` flag, and both pass them through visibleRows before
 * anything else. The flag is held by the parent: the checkbox in the panel merely reports a
 * change, and the table follows when the parent passes the new value. Neither of them sorts, so
 * the order of the rows is that of the caller.
 */
import './analyticsTable.css'
import type { AnalyticsContributorLoadRow } from '../../../../shared/insights/analytics'
import { Avatar } from '../../../foundation/components/Avatar'
import { Checkbox } from '../../../foundation/components/Checkbox'
import { Meter } from '../../Meter'
import { askAboutLoad } from '../model/askPrompts'
import { formatCount, formatDecimal } from '../model/formats'
import { AnalyticsPanel, type AskAgent, AskRow } from './AnalyticsPanel'

/**
 * The panel shows the first eight visible rows in the order given, so callers must put the rows
 * that matter most in front.
 */
const MOST_IN_PANEL = 8
/**
 * Also shown when there are rows but hiding bots removes them all.
 */
const NOBODY = 'No contributor activity in this scope.'

interface ContributorLoadTableProps {
  rows: readonly AnalyticsContributorLoadRow[]
  hideBots: boolean
}

interface ContributorLoadPanelProps extends ContributorLoadTableProps {
  onHideBotsChange: (hideBots: boolean) => void
  onAskAgent?: AskAgent
}

export function ContributorLoadPanel({
  rows,
  hideBots,
  onHideBotsChange,
  onAskAgent,
}: ContributorLoadPanelProps) {
  // Filtering comes before the cut to eight; otherwise hidden bots would use up places and leave
  // the panel short.
  const visible = visibleRows(rows, hideBots)
  // The scale of the meters comes from all visible rows, including those past the eighth. With
  // scores 12, 6 and 3, `most` is 12 for each meter. Without rows Math.max gives -Infinity, but
  // then no meter is rendered.
  const most = Math.max(...visible.map(({ focusScore }) => focusScore))
  return (
    <AnalyticsPanel
      title="Contributor load"
      subtitle="Workload, focus spread, and stuck work by person."
      actions={
        <Checkbox checked={hideBots} onChange={onHideBotsChange}>
          Hide bots
        </Checkbox>
      }
      empty={visible.length === 0 && NOBODY}
    >
      {visible.slice(0, MOST_IN_PANEL).map(row => (
        <AskRow key={row.userKey} question={() => askAboutLoad(row)} onAskAgent={onAskAgent}>
          <Avatar name={row.displayName} url={row.avatarUrl} />
          <span className="analytics__name cut">
            {row.displayName} <span className="muted small analytics__identity">{describeIdentity(row)}</span>
          </span>
          <Meter value={row.focusScore} most={most} />
          <span className="analytics__figure number">{formatDecimal(row.focusScore)} load</span>
          <span
            className="analytics__figure number muted"
            data-tooltip="Open tickets of theirs, begun and without a move for 5+ days"
          >
            {row.stuckTickets} stuck
          </span>
        </AskRow>
      ))}
    </AnalyticsPanel>
  )
}

/**
 * Unlike the panel, this lists all visible rows, and its rows do not lead to the assistant. The
 * header cells in the array must stay in the same order as the number cells of the body, since
 * nothing else ties them together.
 */
export function ContributorLoadTable({ rows, hideBots }: ContributorLoadTableProps) {
  const visible = visibleRows(rows, hideBots)
  return (
    <AnalyticsPanel
      title="Contributor load leaderboard"
      subtitle="Load and focus indicators across selected Jira spaces and repos."
      empty={visible.length === 0 && NOBODY}
    >
      <table className="qm-table analytics-table">
        <thead>
          <tr>
            <th>User</th>
            {['Active', 'Done', 'Commits', 'Lines', 'Load'].map(head => (
              <th key={head} className="number">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {visible.map(row => (
            <tr key={row.userKey}>
              <td>
                <span className="analytics__person">
                  <Avatar name={row.displayName} url={row.avatarUrl} />
                  <span className="cut" data-tooltip={row.displayName}>
                    {row.displayName}
                  </span>
                </span>
              </td>
              <td className="number">{formatCount(row.activeTickets)}</td>
              <td className="number">{formatCount(row.completedTickets)}</td>
              <td className="number">{formatCount(row.commits)}</td>
              <td className="number">{formatCount(row.linesChanged)}</td>
              <td className="number">{formatDecimal(row.focusScore)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </AnalyticsPanel>
  )
}

/**
 * Returns the given array itself when bots may stay, which is why the result must not be changed
 * in place.
 */
function visibleRows(rows: readonly AnalyticsContributorLoadRow[], hideBots: boolean) {
  return hideBots ? rows.filter(({ isBot }) => !isBot) : rows
}

/** Somebody without an id in either service is known only from commits, and those come from GitLab. */
function describeIdentity({
  identityResolved,
  gitlabUserId,
  jiraUserId,
}: AnalyticsContributorLoadRow): string {
  // A linked identity wins over the ids. The line below then sees just people who are not linked.
  if (identityResolved) return 'Jira + GitLab linked'
  // Somebody with a Jira id alone gets "Jira activity". A GitLab id, with or without a Jira id
  // beside it, gives "GitLab activity", and so does having neither.
  return gitlabUserId || !jiraUserId ? 'GitLab activity' : 'Jira activity'
}

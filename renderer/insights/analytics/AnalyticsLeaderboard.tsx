/*
 * Draws one of three rankings under a switch, with the parent holding the chosen mode. The people
 * metrics come as a run of tables whose rows can open commits or tickets, while the other two
 * modes draw their table only once a result is there. Nothing is fetched or remembered here:
 * figures arrive with the result and clicks leave through callbacks.
 */
import type { AnalyticsQueryResult, AnalyticsUserRow } from '../../../shared/insights/analytics'
import type { AnalyticsViewProps } from './AnalyticsView'
import { ModeSwitch } from './ModeSwitch'
import { metricSections } from './model/metricSections'
import { ContributorLoadTable } from './panels/ContributorLoad'
import { MetricTable } from './panels/MetricTable'
import { SpaceLeaderboardTable } from './panels/SpaceLeaderboardTable'

/**
 * The ids also make up the LeaderboardMode union, so a mode added here needs its own branch in the
 * panel below, or its button leads to an empty panel.
 */
const LEADERBOARD_MODES = [
  { id: 'metrics', label: 'People metrics' },
  { id: 'load', label: 'Contributor load' },
  { id: 'spaces', label: 'Spaces' },
] as const

export type LeaderboardMode = (typeof LEADERBOARD_MODES)[number]['id']

interface AnalyticsLeaderboardProps
  extends Pick<AnalyticsViewProps, 'onOpenCommitsByAuthor' | 'onOpenTasksByAssignee'> {
  result?: AnalyticsQueryResult
  mode: LeaderboardMode
  onModeChange: (mode: LeaderboardMode) => void
  hideBots: boolean
  onDrillIn: (projectId: string) => void
}

export function AnalyticsLeaderboard({
  result,
  mode,
  onModeChange,
  hideBots,
  onOpenCommitsByAuthor,
  onOpenTasksByAssignee,
  onDrillIn,
}: AnalyticsLeaderboardProps) {
  // Stays undefined when the parent gives no handler, so MetricTable can tell that there is
  // nowhere to go.
  const openCommits =
    onOpenCommitsByAuthor &&
    (({ displayName, gitlabUserId }: AnalyticsUserRow) => onOpenCommitsByAuthor(displayName, gitlabUserId))
  // userKey steps in when the row has no Jira id, so the handler still gets an id.
  const openTasks =
    onOpenTasksByAssignee &&
    (({ jiraUserId, userKey, displayName }: AnalyticsUserRow) =>
      onOpenTasksByAssignee({ id: jiraUserId ?? userKey, displayName }))
  return (
    <>
      <div className="range-row">
        <ModeSwitch
          ariaLabel="Leaderboard mode"
          modes={LEADERBOARD_MODES}
          active={mode}
          onSelect={onModeChange}
        />
      </div>
      <div className="panels analytics-panels" data-mode={mode}>
        {mode === 'metrics' &&
          metricSections(result).map(section => {
            // Only the start of the id decides, for the click and the tooltip alike: a section
            // whose id begins otherwise leads to tickets.
            const aboutCode = /^(commits|lines)/.test(section.id)
            return (
              <MetricTable
                key={section.id}
                section={section}
                onSelectRow={aboutCode ? openCommits : openTasks}
                rowTooltip={
                  aboutCode ? 'Open Commits filtered to this author' : 'Open Tasks filtered to this assignee'
                }
              />
            )
          })}
        {mode === 'load' && result && (
          <ContributorLoadTable rows={result.contributorLoad} hideBots={hideBots} />
        )}
        {mode === 'spaces' && result && (
          <SpaceLeaderboardTable
            rows={result.spaceLeaderboard}
            realityGaps={result.realityGaps}
            onDrillIn={onDrillIn}
          />
        )}
      </div>
    </>
  )
}

/*
 * Draws the analytics page: a toolbar with tabs and filters, notices about missing or stale data,
 * and the dashboard or the leaderboard. The filters work on the scope from useAnalyticsScope,
 * whose request goes to useAnalytics together with the sync times, and one result serves both
 * tabs. A separate call brings the pulse of the spaces, which is narrowed here to those in the
 * request. State that has to outlast a change of tab is held above the tab panel.
 */
import './analytics.css'
import { ChartColumn, LayoutDashboard, Sparkles, Trophy } from 'lucide-react'
import { useState } from 'react'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { Person } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Spinner } from '../../foundation/components/Spinner'
import { QmTabs } from '../../foundation/controls/QmTabs'
import { TabPanel } from '../../foundation/controls/TabPanel'
import { useNewestReply } from '../../foundation/useNewestReply'
import type { AssistantQuestion } from '../../model/AssistantQuestion'
import { describeFreshness } from '../../model/describeFreshness'
import { formatDateTime } from '../../model/formatDateTime'
import { AnalyticsDashboard } from './AnalyticsDashboard'
import { AnalyticsFilters } from './AnalyticsFilters'
import { AnalyticsLeaderboard, type LeaderboardMode } from './AnalyticsLeaderboard'
import { CommitStatsBanner } from './CommitStatsBanner'
import { buildPeriodPrompt, describeMultiScopeSelection } from './model/analyticsScope'
import { describeKnownSince } from './model/describeKnownSince'
import { PulseCards } from './PulseCards'
import { useAnalytics } from './useAnalytics'
import { useAnalyticsScope } from './useAnalyticsScope'

const ANALYTICS_TABS = [
  { id: 'dashboard', label: 'Dashboard', icon: LayoutDashboard },
  { id: 'leaderboard', label: 'Leaderboard', icon: Trophy },
] as const

export interface AnalyticsViewProps {
  activeJiraSpaceId?: string
  jiraConnected: boolean
  gitlabConnected: boolean
  jiraProjects: readonly Project[]
  gitlabProjects: readonly GitLabProject[]
  /** The sprints of the active Jira space. */
  sprints?: readonly Sprint[]
  jiraLastSyncedAt?: string
  gitlabLastSyncedAt?: string
  /**
   * Without it, the button that asks about the period and the one on each pulse card are not
   * drawn.
   */
  onAskAgent?: (question: AssistantQuestion, projectId?: string) => void
  onOpenCommitsByAuthor?: (author: string, gitlabUserId?: string) => void
  onOpenTasksByAssignee?: (person: Pick<Person, 'id' | 'displayName'>) => void
}

/**
 * The connected page is a component of its own, so its hooks run, and its questions are sent, only
 * when at least one provider is connected.
 */
export function AnalyticsView(props: AnalyticsViewProps) {
  if (props.jiraConnected || props.gitlabConnected) return <Analytics {...props} />
  return (
    <EmptyState title="Connect Jira or GitLab" actions={<ChartColumn size={20} />}>
      Analytics needs at least one connected provider and synced data.
    </EmptyState>
  )
}

function Analytics({
  jiraConnected,
  gitlabConnected,
  sprints = [],
  jiraLastSyncedAt,
  gitlabLastSyncedAt,
  onAskAgent,
  onOpenCommitsByAuthor,
  onOpenTasksByAssignee,
  ...projects
}: AnalyticsViewProps) {
  const [tab, setTab] = useState<'dashboard' | 'leaderboard'>('dashboard')
  // Kept here because the leaderboard is unmounted while the dashboard shows. Held inside it, the
  // mode would fall back to metrics on each return, also after drilling into a space.
  const [leaderboardMode, setLeaderboardMode] = useState<LeaderboardMode>('metrics')
  // The dashboard changes this, and the contributor load on the other tab follows it.
  const [hideBots, setHideBots] = useState(false)
  // projects holds what the destructuring leaves over: the active space and the two project lists.
  const scope = useAnalyticsScope(projects)
  const { repoOptions, spaceOptions, request, gitlabProjectIds, jiraProjectIds } = scope
  // Changes whenever a connected provider syncs, which makes the hooks below ask again. With only
  // Jira connected and synced at T1 it reads "T1 false", so a GitLab time has no effect while
  // GitLab is off.
  const syncedAt = `${jiraConnected && jiraLastSyncedAt} ${gitlabConnected && gitlabLastSyncedAt}`
  // send is for the case where neither the request nor the sync times change but the stored
  // figures do: CommitStatsBanner calls it after it has filled in line counts.
  const { result, query, send } = useAnalytics(request, syncedAt)
  // The key holds no scope, so a change of filter does not fetch the pulse again. A call that
  // fails counts as an empty list: the cards go away without a message and the rest of the page
  // carries on.
  const pulse = useNewestReply(
    jiraConnected ? syncedAt : undefined,
    () => window.quartzMill.getPortfolioPulse().catch(() => []),
    { keepLast: true },
  )
  const { jiraProjectIds: inScope = [], gitlabProjectIds: repos } = request
  // A request with no space ids, or with an empty list, lets each pulse through; with ['risk'] one
  // card is left.
  const spaces = (pulse ?? []).filter(({ projectId }) => inScope.length === 0 || inScope.includes(projectId))
  // Each entry is a phrase or false, and the filter drops the false ones, so a provider that is
  // off or still fresh adds nothing to the banner.
  const stale = [
    jiraConnected && describeStale('Jira', jiraLastSyncedAt),
    gitlabConnected && describeStale('GitLab', gitlabLastSyncedAt),
  ].filter(Boolean)
  const knownSince = result && describeKnownSince(result)
  // Puts the current scope and the open tab into words. No project id goes along, unlike with the
  // pulse cards, since the period can span several spaces.
  const askAboutPeriod = () =>
    onAskAgent?.(
      buildPeriodPrompt({
        window: scope.window,
        sprints,
        tab,
        repos: describeMultiScopeSelection(repoOptions, gitlabProjectIds, 'all selected repos'),
        spaces: describeMultiScopeSelection(spaceOptions, jiraProjectIds, 'all selected Jira spaces'),
      }),
    )

  return (
    <section className="analytics">
      <div className="bar analytics-toolbar">
        <QmTabs ariaLabel="Analytics sections" tabs={ANALYTICS_TABS} activeId={tab} onSelect={setTab} />
        {query.state === 'loading' && (
          <span className="analytics-toolbar__loading" role="status">
            <Spinner />
            Loading…
          </span>
        )}
        <AnalyticsFilters
          scope={scope}
          sprints={sprints}
          jiraConnected={jiraConnected}
          gitlabConnected={gitlabConnected}
        />
      </div>
      <h2 className="unseen">{ANALYTICS_TABS.find(({ id }) => id === tab)?.label}</h2>
      {query.failure && <Banner tone="bad">{query.failure}</Banner>}
      {gitlabConnected && repoOptions.length === 0 && (
        <Banner tone="info">
          Select at least one GitLab repo on the Repos page to include commit metrics.
        </Banner>
      )}
      {jiraConnected && spaceOptions.length === 0 && (
        <Banner tone="info">Select at least one Jira space to include ticket metrics.</Banner>
      )}
      <CommitStatsBanner
        missing={result?.commitsMissingLineStats ?? 0}
        projectId={repos?.length === 1 ? repos[0] : undefined}
        onRefreshed={send}
      />
      <TabPanel tabKey={tab} className="qm-scroll analytics__page">
        {tab === 'dashboard' && spaces.length > 0 && <PulseCards spaces={spaces} onAskAgent={onAskAgent} />}
        {stale.length > 0 && (
          <Banner tone="warn">Numbers may be stale — {stale.join(' · ')}. Run a sync to refresh.</Banner>
        )}
        {result && (
          <div className="range-row">
            <div className="range-row__window">
              <p className="cut">
                <span className="muted">Window </span>
                {formatDateTime(result.since)} — {formatDateTime(result.until)}
              </p>
              {knownSince && <p className="muted small cut">{knownSince}</p>}
            </div>
            {onAskAgent && (
              <Button small className="push" icon={Sparkles} data-once onClick={askAboutPeriod}>
                Ask AI about this period
              </Button>
            )}
          </div>
        )}
        {tab === 'dashboard' && result && (
          <AnalyticsDashboard
            result={result}
            hideBots={hideBots}
            onHideBotsChange={setHideBots}
            onAskAgent={onAskAgent && (question => onAskAgent(question))}
          />
        )}
        {tab === 'leaderboard' && (
          <AnalyticsLeaderboard
            result={result}
            mode={leaderboardMode}
            onModeChange={setLeaderboardMode}
            hideBots={hideBots}
            onOpenCommitsByAuthor={onOpenCommitsByAuthor}
            onOpenTasksByAssignee={onOpenTasksByAssignee}
            onDrillIn={projectId => {
              // The new list replaces the earlier choice instead of adding to it, so the dashboard
              // opened by the next line is about this one space.
              scope.setJiraProjectIds([projectId])
              setTab('dashboard')
            }}
          />
        )}
      </TabPanel>
    </section>
  )
}

/**
 * Gives false for fresh data, which the caller filters out, and otherwise the provider's name
 * before the freshness label. Age is measured when the page draws, so a page left open shows the
 * warning only once something makes it draw again.
 */
function describeStale(provider: string, lastSyncedAt: string | undefined): string | false {
  const { stale, label } = describeFreshness(lastSyncedAt, Date.now())
  return stale && `${provider} ${label}`
}

/*
 * Shows the whole analytics view, and below it the dashboard and the leaderboard on their own with
 * the same sample result. The bridge methods are put on window when the module loads, before
 * Section can render and call them. Callbacks do nothing, so hideBots and the leaderboard's mode
 * stay as given here.
 */
import type { QuartzMillBridge } from '../../../shared/contract'
import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { AnalyticsDashboard } from '../../insights/analytics/AnalyticsDashboard'
import { AnalyticsLeaderboard } from '../../insights/analytics/AnalyticsLeaderboard'
import { AnalyticsView } from '../../insights/analytics/AnalyticsView'
import { sampleAnalytics, samplePulse } from '../sampleInsights'
import { sampleSprints } from '../sampleWork'

export const title = 'Analytics'
export const order = 206

const bridge: Partial<QuartzMillBridge> = {
  // Subscribing has to hand back a function that unsubscribes; here neither does anything.
  onLongTaskProgress: () => () => {},
  queryAnalytics: async () => sampleAnalytics,
  getPortfolioPulse: async () => samplePulse,
  // This promise never settles, so a caller that awaits it stays in its waiting state.
  backfillAnalyticsCommitStats: () => new Promise(() => {}),
}
// The existing bridge is spread first: methods put there by other sections stay, and only those of
// the same name are replaced.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...bridge } })

const source = { providerId: 'jira', externalId: '1', url: '' }
/**
 * Ids are taken from samplePulse, so the spaces offered match the projects its figures belong to.
 */
const spaces = samplePulse.map(({ projectId, key, name }) => ({
  id: projectId,
  source,
  providerId: 'jira',
  key,
  name,
  selected: true,
}))
const repositories = ['ledger', 'refund-worker', 'checkout'].map(
  (name): GitLabProject => ({
    id: name,
    source,
    name,
    pathWithNamespace: `northgate/payments/${name}`,
    webUrl: '',
    mirrorStatus: 'none',
    selected: true,
  }),
)
const now = new Date().toISOString()
const nothing = () => {}

export function Section() {
  return (
    <>
      <div className="gallery__view">
        <AnalyticsView
          jiraConnected
          gitlabConnected
          jiraProjects={spaces}
          gitlabProjects={repositories}
          sprints={sampleSprints}
          jiraLastSyncedAt={now}
          gitlabLastSyncedAt={now}
          onAskAgent={nothing}
          onOpenCommitsByAuthor={nothing}
          onOpenTasksByAssignee={nothing}
        />
      </div>
      <div className="gallery__frame">
        <AnalyticsDashboard
          result={sampleAnalytics}
          hideBots
          onHideBotsChange={nothing}
          onAskAgent={nothing}
        />
        <AnalyticsLeaderboard
          result={sampleAnalytics}
          mode="metrics"
          onModeChange={nothing}
          hideBots
          onDrillIn={nothing}
        />
      </div>
    </>
  )
}

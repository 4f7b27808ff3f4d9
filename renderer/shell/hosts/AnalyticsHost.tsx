/*
 * Feeds the analytics page from the state: connections, projects, sprints in scope and the time of
 * each provider's last sync. Questions and jumps to commits or tasks go out through the actions.
 */
import { memo } from 'react'
import { AnalyticsView } from '../../insights/analytics/AnalyticsView'
import {
  activeJiraSpaceId,
  gitlabConnected,
  jiraConnected,
  lastSyncedAt,
  scopedSprints,
} from '../state/derive'
import type { ShellProps } from './ShellProps'

/**
 * `memo` compares props by identity, so an inline function or a fresh array passed below would
 * draw the page again on every state change.
 */
const Analytics = memo(AnalyticsView)

export function AnalyticsHost({ state, actions }: ShellProps) {
  return (
    <Analytics
      activeJiraSpaceId={activeJiraSpaceId(state)}
      jiraConnected={jiraConnected(state)}
      gitlabConnected={gitlabConnected(state)}
      jiraProjects={state.projects}
      gitlabProjects={state.gitlabProjects}
      sprints={scopedSprints(state)}
      jiraLastSyncedAt={lastSyncedAt(state, 'jira')}
      gitlabLastSyncedAt={lastSyncedAt(state, 'gitlab')}
      onAskAgent={actions.askAboutAnalytics}
      onOpenCommitsByAuthor={actions.openCommitsByAuthor}
      onOpenTasksByAssignee={actions.openTasksByAssignee}
    />
  )
}

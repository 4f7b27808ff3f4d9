/*
 * Turns project names into ids, runs the analytics query and condenses its result for a model. A
 * Jira space also brings in its team, whose name and members are added to the answer and whose
 * repository may narrow the query.
 */
import { runAnalyticsQuery } from '../../../insights/analytics/runAnalyticsQuery'
import { listTeamMembers } from '../../../store/teams/teamMembers'
import { getTeamForSpace } from '../../../store/teams/teams'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { oneOf, text } from '../parameters'
import { defineTool } from '../tool'
import { condenseAnalytics } from './condenseAnalytics'
import { findGitLabProjectId, findJiraProjectId } from './findProject'

export const queryTeamAnalytics = defineTool({
  name: 'query_team_analytics',
  description:
    'Team activity metrics over a time window: commits by volume, daily averages, lines changed, tickets assigned/completed per person. The same engine that powers the Analytics view.',
  parameters: {
    timeScope: { ...oneOf('24h', '72h', '7d', '14d', '30d', '60d', '90d'), required: true },
    jiraProjectId: text(),
    gitlabProjectId: text(),
  },
  async run({ timeScope = '7d', ...asked }) {
    // Names are resolved before the query runs, so an unknown one throws instead of yielding
    // zeros. The team lookup below needs the resolved id too.
    const jiraProjectId = asked.jiraProjectId && findJiraProjectId(asked.jiraProjectId)
    const gitlabProjectId = asked.gitlabProjectId && findGitLabProjectId(asked.gitlabProjectId)
    const team = jiraProjectId ? getTeamForSpace(getActiveWorkspaceId(), jiraProjectId) : undefined
    // A team that works in one repository is measured by it.
    const ownProject = team?.gitlabProjectIds.length === 1 ? team.gitlabProjectIds[0] : undefined
    // A GitLab project that was asked for takes precedence over the team's own one.
    const result = condenseAnalytics(
      await runAnalyticsQuery({
        timeScope,
        jiraProjectId,
        gitlabProjectId: gitlabProjectId ?? ownProject,
      }),
    )
    if (!team) return result
    // Members are added after condensing, so the limit on long lists doesn't cut them.
    const members = listTeamMembers(team.id).map(({ displayName }) => displayName)
    return { team: { name: team.name, members }, ...result }
  },
})

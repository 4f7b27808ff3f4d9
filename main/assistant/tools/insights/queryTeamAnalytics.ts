import { oneOf, text } from '../parameters'
import { defineTool } from '../tool'

export const queryTeamAnalytics = defineTool({
  name: 'query_team_analytics',
  description:
    'Team activity metrics over a time window: commits by volume, daily averages, lines changed, tickets assigned/completed per person. The same engine that powers the Analytics view.',
  parameters: {
    timeScope: { ...oneOf('24h', '72h', '7d', '14d', '30d', '60d', '90d'), required: true },
    jiraProjectId: text(),
    gitlabProjectId: text(),
  },
  run() {
    throw new Error("This version can't show analytics yet.")
  },
})

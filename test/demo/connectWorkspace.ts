import type { Page } from 'puppeteer-core'
import type { AtlassianSite } from '../atlassian/startAtlassianSite'
import type { Gateway } from '../gateway/gateway'
import type { GitLabSite } from '../gitlab/startGitLabSite'

/** Connects the shown workspace to the stand-ins as the wizards would, mirrors everything, and makes Priya its user. */
export async function connectWorkspace(
  page: Page,
  jira: AtlassianSite,
  gitlab: GitLabSite,
  gateway?: Gateway,
): Promise<void> {
  const { email, apiToken = '' } = jira.account
  await page.evaluate(
    async (atlassian, host, personalAccessToken, gatewayKey) => {
      const { quartzMill } = window
      await quartzMill.connectJira(atlassian)
      await quartzMill.connectGitLab({ host, personalAccessToken })
      if (gatewayKey) await quartzMill.connectOpenRouter({ apiKey: gatewayKey })
      const projects = await quartzMill.refreshJiraProjects()
      await quartzMill.setSelectedJiraProjects(projects.map(({ id }) => id))
      await quartzMill.syncJira({ includeConfluence: true, includeComments: true })
      const { projects: repositories } = await quartzMill.syncGitLab()
      // Only a clone tells which files a commit changed. The others can be cloned by hand.
      const cloned = repositories.filter(({ pathWithNamespace }) => pathWithNamespace.includes('/passage/'))
      await Promise.all(cloned.map(({ id }) => quartzMill.cloneGitLabProject(id)))
      const { suggestions } = await quartzMill.listGitLabUsersForMapping()
      // Two who write no code are left to be matched by hand.
      const left = ['Ruth Adeyemi', 'Mikkel Dahl']
      for (const suggestion of suggestions)
        if (!left.includes(suggestion.jiraDisplayName)) await quartzMill.upsertGitLabIdentityLink(suggestion)
      await quartzMill.runRiskRadar()
      const tickets = await quartzMill.listJiraTickets()
      const me = tickets.find(({ assignee }) => assignee?.displayName === 'Priya Raman')?.assignee
      await quartzMill.setAgentSettings({
        myJiraUserId: me?.id,
        jiraAutoSyncIntervalSeconds: 60,
        gitlabAutoSyncIntervalSeconds: 60,
        confluenceAutoSyncIntervalSeconds: 300,
      })
    },
    { site: jira.url, email, apiToken },
    gitlab.url,
    gitlab.account.token,
    gateway?.apiKey,
  )
  await page.reload()
}

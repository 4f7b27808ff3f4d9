import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { type LaunchedApp, launchApp } from '../support/launchApp'

test.each([
  { name: 'the window is closed', end: ({ page }: LaunchedApp) => page.close() },
  {
    name: 'Ctrl+C arrives twice, as it does through npm',
    async end({ page, process }: LaunchedApp) {
      const closed = new Promise(resolve => page.browser().once('disconnected', resolve))
      process.kill('SIGINT')
      await closed
      process.kill('SIGINT')
    },
  },
])('what was saved reaches Jira although $name at once', async ({ end }) => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const issue = site.addIssue({ summary: 'Old' })
  const app = await launchApp()
  onTestFinished(app.stop)
  const { email, apiToken = '' } = site.account
  const ticketId = await app.page.evaluate(
    async input => {
      await window.quartzMill.connectJira(input)
      await window.quartzMill.syncJira()
      return (await window.quartzMill.listJiraTickets())[0]!.id
    },
    { site: site.url, email, apiToken },
  )
  const reading = site.hold('GET /rest/api/3/issue/QM-1')
  await app.page.evaluate(id => {
    void window.quartzMill.updateJiraTicket({ ticketId: id, patch: { title: 'New', description: 'Why' } })
  }, ticketId)
  await reading.arrived
  await end(app)
  reading.release()
  await app.ended
  expect(issue.summary).toBe('New')
})

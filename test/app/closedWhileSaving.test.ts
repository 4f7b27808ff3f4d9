import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { launchApp } from '../support/launchApp'

test('what was saved reaches Jira although the window is closed at once', async () => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const issue = site.addIssue({ summary: 'Old' })
  const { page, ended, stop } = await launchApp()
  onTestFinished(stop)
  const { email, apiToken = '' } = site.account
  const ticketId = await page.evaluate(
    async input => {
      await window.quartzMill.connectJira(input)
      await window.quartzMill.syncJira()
      return (await window.quartzMill.listJiraTickets())[0]!.id
    },
    { site: site.url, email, apiToken },
  )
  const reading = site.hold('GET /rest/api/3/issue/QM-1')
  await page.evaluate(id => {
    void window.quartzMill.updateJiraTicket({ ticketId: id, patch: { title: 'New', description: 'Why' } })
  }, ticketId)
  await reading.arrived
  await page.close()
  reading.release()
  await ended
  expect(issue.summary).toBe('New')
})

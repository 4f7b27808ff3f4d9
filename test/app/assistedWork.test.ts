import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { draftDescription } from '../demo/answers/draftDescription'
import { connectWorkspace } from '../demo/connectWorkspace'
import { startGateway } from '../gateway/startGateway'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'

test('a title becomes a ticket, a ticket leads to a page that means the same, and a draft stands in Confluence once', async () => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const gitlab = await startGitLabSite()
  onTestFinished(() => gitlab.stop())
  // The gateway answers from this script, so the drafted text is predictable; the wait for '##
  // Context' below relies on it.
  const gateway = await startGateway({ scripts: [draftDescription] })
  onTestFinished(() => gateway.stop())
  site.addIssue({ summary: 'Passengers pay twice' })
  const created = new Date().toISOString()
  // Shares no word with the issue 'Passengers pay twice', so a link between them has to rest on
  // meaning. Its status 'current' keeps it out of the count of drafts at the end.
  site.pages.push({
    id: '7001',
    spaceId: '65537',
    title: 'Invoice corrections',
    status: 'current',
    authorId: site.account.accountId,
    created,
    version: { number: 1, created, authorId: site.account.accountId },
    body: '<p>Ask the customer for the number.</p>',
  })

  const { page, stop } = await launchApp({ env: { QUARTZMILL_GATEWAY_URL: gateway.url } })
  onTestFinished(stop)
  await connectWorkspace(page, site, gitlab, gateway)
  const press = (name: string) => page.locator(`::-p-aria([name="${name}"][role="button"])`).click()
  await page.evaluate(async () => {
    // Awaited before the interface is used, as the related page is looked for further down.
    await window.quartzMill.backfillEmbeddings()
    const draft = { title: 'Paying, explained', bodyMarkdown: 'Once is **enough**.', spaceKey: 'QM' }
    await window.quartzMill.createDocDraftProposal(draft)
  })

  await press('New Task')
  await page.locator('input[placeholder="Short outcome or user problem"]').fill('Print the receipt')
  await press('Draft')
  // A textarea's value is not part of the page's text, so it is read directly. Creating the ticket
  // has to wait until the draft is there.
  await page.waitForFunction(() => document.querySelector('textarea')?.value.startsWith('## Context'))
  await press('Create in Jira')
  await page.locator('.task-detail ::-p-text(Print the receipt)').wait()
  expect(site.issues.map(({ summary }) => summary)).toContain('Print the receipt')
  await press('Close task panel')

  await press('Backlog')
  await page.locator('::-p-text(Passengers pay twice)').click()
  await press('Invoice corrections')
  await page.locator('article ::-p-text(Ask the customer for the number.)').wait()

  await press('Dashboard')
  // Two clicks in quick succession must still lead to a single draft page, which the last check
  // counts.
  await page.locator('.proposal ::-p-text(Apply)').click({ count: 2 })
  await page.locator('[role="status"] ::-p-text(Draft page created)').wait()
  expect(site.pages.filter(({ status }) => status === 'draft').map(({ title }) => title)).toEqual([
    'Paying, explained',
  ])
})

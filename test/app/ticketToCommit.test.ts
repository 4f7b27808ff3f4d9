/*
 * Puts a ticket on the Jira site and a commit whose message begins with its key on the GitLab
 * site, then clicks from one to the other and back. The test stores no link between the two, so
 * the app has to find it by the key.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { connectWorkspace } from '../demo/connectWorkspace'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'

test('a ticket leads to its commit, the commit to its diff, and back to the ticket', async () => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const gitlab = await startGitLabSite()
  onTestFinished(() => gitlab.stop())
  const { key } = site.addIssue({ summary: 'Moor at the second quay' })
  const files = { 'quay.ts': 'export const quay = 2\n' }
  // The push comes before the workspace is connected, so the commit is already there when the app
  // first reads GitLab.
  await gitlab.push({ message: `${key} Take the free quay`, files })

  const { page, stop } = await launchApp()
  onTestFinished(stop)
  await connectWorkspace(page, site, gitlab)
  await page.locator('::-p-aria([name="Backlog"][role="button"])').click()
  await page.locator('::-p-text(Moor at the second quay)').click()
  await page.locator('.linked-commit').click()
  // The viewer draws into a shadow root, and lets workers colour the code.
  await page.locator('diffs-container >>> ::-p-text(quay.ts)').wait()
  // The >>> reaches into the shadow root, where an ordinary selector finds nothing.
  const line = await page.waitForSelector('diffs-container >>> [data-line-type="change-addition"][data-line]')
  expect(await line?.evaluate(({ textContent }) => textContent?.trim())).toBe('export const quay = 2')

  await page.locator('.commit-diff__links > button').click()
  await page.locator('.task-detail ::-p-text(Link commit)').click()
})

/*
 * Walks through the first start as a new user would, from the empty setup to a synced sprint. The
 * forms are filled in and sent with the keyboard, which makes the order of the fields and the
 * place of the focus part of what is tested.
 */
import { expect, test } from 'vitest'
import { startDemoSite } from '../demo/startDemoSite'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'

test('a new user connects Jira and GitLab with the keyboard, syncs, and sees the sprint', async () => {
  const jira = await startDemoSite()
  const gitlab = await startGitLabSite()
  const { page, stop } = await launchApp()
  // The text is handed over as an argument because the function runs in the page, where the test's
  // variables do not exist.
  const see = (text: string) =>
    page.waitForFunction(wanted => document.body.textContent.includes(wanted), {}, text)
  const focused = () => page.evaluate(() => document.activeElement?.textContent)
  /** Fills in a form from the field that has the focus to the last, and sends it. */
  const fillIn = async (...texts: string[]) => {
    for (const [index, text] of texts.entries()) {
      if (index > 0) await page.keyboard.press('Tab')
      await page.keyboard.type(text)
    }
    await page.keyboard.press('Enter')
    await see('connection verified and saved.')
    await page.keyboard.press('Enter')
  }
  try {
    await see('Set up Default')
    await page.focus('::-p-aria([name="Connect Jira"])')
    await page.keyboard.press('Enter')
    await fillIn(jira.url, jira.account.email, jira.account.apiToken ?? '')

    await see('Finish setting up Default')
    // The focus has to move on to the next step by itself, as the Enter that follows goes to
    // whatever has it.
    await expect.poll(focused).toBe('Connect GitLab')
    await page.keyboard.press('Enter')
    await page.locator('::-p-aria([name="GitLab host"])').fill(gitlab.url)
    // The host is already filled in. The empty text types nothing there, and Tab then leads to the
    // token.
    await fillIn('', gitlab.account.token)

    await see('No active sprint')
    await page.click('::-p-aria([name="Sync now"])')
    await see('Passage 36')
  } finally {
    // Stops the application first, while the sites that it uses still answer.
    await stop()
    await jira.stop()
    await gitlab.stop()
  }
})

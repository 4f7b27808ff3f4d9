/*
 * Checks when closing the window asks whether to leave, and when it must not ask. Each test opens
 * a connected application, brings it into a state that could lose work, and then closes it by
 * script, by key or by signal. A question that is dismissed leaves the window open, so several
 * attempts can follow one another in the same application.
 */
import type { Dialog, Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { connectWorkspace } from '../demo/connectWorkspace'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'
import { hasDisplay, startDisplay } from '../support/startDisplay'

/**
 * Registers each cleanup as soon as there is something to clean up, so a failure halfway leaves
 * nothing running. Vitest runs them in reverse: the application stops before the sites it talks
 * to.
 */
async function openApp(env?: Record<string, string>) {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const gitlab = await startGitLabSite()
  onTestFinished(() => gitlab.stop())
  const app = await launchApp({ env })
  onTestFinished(app.stop)
  await connectWorkspace(app.page, site, gitlab)
  return app
}

const button = (page: Page, name: string) => page.locator(`::-p-aria([name="${name}"][role="button"])`)

/**
 * Fills in the title but does not save, which leaves the task unsaved.
 */
async function writeTask(page: Page): Promise<void> {
  await button(page, 'New Task').click()
  await page.locator('input[placeholder="Short outcome or user problem"]').fill('Refund twice')
}

/** Closes the window in the given way, and answers the question whether to leave. */
async function answer(page: Page, isLeaving: boolean, close: () => unknown): Promise<void> {
  // Listens before closing, as the dialog could otherwise appear unnoticed and the wait would
  // never end.
  const asked = new Promise<Dialog>(resolve => void page.once('dialog', resolve))
  void close()
  const dialog = await asked
  expect(dialog.type()).toBe('beforeunload')
  await (isLeaving ? dialog.accept() : dialog.dismiss())
}

test.runIf(process.platform !== 'win32')(
  'closing the window asks during a standup and while a task is unsaved; a signal ends the application',
  async () => {
    const { page, process, ended } = await openApp()
    // Without this option Puppeteer closes the page without running its beforeunload handlers, and
    // no question would come.
    const close = () => page.close({ runBeforeUnload: true })
    await page.evaluate(async () => {
      const [project] = await window.quartzMill.listJiraProjects()
      const team = { name: 'Payments', jiraProjectId: project!.id, audioEnabled: false }
      const { id: teamId } = await window.quartzMill.createTeam(team)
      await window.quartzMill.setTeamMembers({ teamId, members: [{ displayName: 'Ada', sortOrder: 0 }] })
    })
    // The team was created past the user interface; the page is loaded anew before the standup is
    // opened.
    await page.reload()
    await button(page, 'Standup').click()
    await button(page, 'Start').click()
    await page.locator("::-p-text(Who's here today)").wait()
    await page.locator('[role="dialog"] ::-p-text(Start)').click()
    await page.locator('.standup-stage').wait()
    await answer(page, false, close)

    // Ends the standup first, so that the next question can come only from the unsaved task.
    await button(page, 'End standup').click()
    await page.locator('.qm-dialog .qm-btn--primary').click()
    await writeTask(page)
    await answer(page, false, close)
    await page.locator('::-p-text(Not saved yet: a new task.)').wait()

    // Collects whatever is asked from here on. The task is still unsaved, yet the signal must not
    // bring up a dialog that nobody answers.
    const asked: Dialog[] = []
    page.on('dialog', dialog => asked.push(dialog))
    process.kill('SIGTERM')
    // 143 is 128 + 15, the number of SIGTERM. The null shows that the process exited by itself and
    // was not ended by the signal.
    expect(await ended).toEqual([143, null])
    expect(asked).toEqual([])
  },
)

test.runIf(hasDisplay)(
  "Ctrl+W and the window's own button ask, and close it for whoever leaves",
  async () => {
    const display = await startDisplay()
    onTestFinished(display.stop)
    const { page, ended } = await openApp(display.env)
    await writeTask(page)
    await answer(page, false, () => display.press('ctrl+w'))
    await answer(page, false, () => display.press('alt+F4'))
    // Both earlier questions were dismissed, so the window is still there. This one is accepted,
    // and the application ends with code 0.
    await answer(page, true, () => display.press('ctrl+w'))
    expect(await ended).toEqual([0, null])
  },
)

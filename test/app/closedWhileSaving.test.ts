/*
 * Checks that a change to a ticket still reaches Jira when the application is ended right after
 * it. All cases share one function, which holds the update at its first request, ends the
 * application in the given way, and only then lets the request go on. The cases differ in how they
 * end it and in the exit code they expect.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { type LaunchedApp, launchApp } from '../support/launchApp'

interface Ending {
  program?: string
  /**
   * Runs while the update is still held, so it must not wait for the process to exit: that is
   * awaited only after the release.
   */
  end(app: LaunchedApp): Promise<unknown>
  /** The code and the signal with which the started program has to end. */
  ended: unknown[]
}

/** Signals that end the application. On Windows it gets none from another program, and is killed instead. */
const signals: (Ending & { name: string })[] = [
  {
    name: 'Ctrl+C arrives twice, as it does through npm',
    async end({ page, process }) {
      // Listens before the first signal. The second is sent once the browser is gone but the save
      // is still pending, and must not cut it short. 130 is 128 + 2, for SIGINT.
      const closed = new Promise(resolve => page.browser().once('disconnected', resolve))
      process.kill('SIGINT')
      await closed
      process.kill('SIGINT')
    },
    ended: [130, null],
  },
  {
    name: 'the terminal is closed in which it was started',
    program: 'scripts/start.mjs',
    // Closes the reading ends of both outputs before the signal, so that logging hits a broken
    // pipe. 129 is 128 + 1, for SIGHUP.
    async end({ page, process }) {
      process.stdout?.destroy()
      process.stderr?.destroy()
      // The application logs each pass, which nobody can read any more.
      for (let pass = 0; pass < 2; pass += 1) await page.evaluate(() => window.quartzMill.runRiskRadar())
      process.kill('SIGHUP')
    },
    ended: [129, null],
  },
]

test('what was saved reaches Jira although the window is closed at once', () =>
  saveAndEnd({ end: ({ page }) => page.close(), ended: [0, null] }))

test.runIf(process.platform !== 'win32').each(signals)(
  'what was saved reaches Jira although $name at once',
  saveAndEnd,
)

async function saveAndEnd({ program, end, ended }: Ending) {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const issue = site.addIssue({ summary: 'Old' })
  const app = await launchApp({ program })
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
  // The update reads the issue first. Holding that answer guarantees that nothing has been written
  // when the application is told to end.
  const reading = site.hold('GET /rest/api/3/issue/QM-1')
  await app.page.evaluate(id => {
    // Not returned to the test, which would otherwise wait for the held request and never get to
    // the ending.
    void window.quartzMill.updateJiraTicket({ ticketId: id, patch: { title: 'New', description: 'Why' } })
  }, ticketId)
  await reading.arrived
  await end(app)
  reading.release()
  expect(await app.ended).toEqual(ended)
  expect(issue.summary).toBe('New')
}

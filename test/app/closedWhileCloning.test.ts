/*
 * Checks that stopping the application in the middle of a clone leaves neither a running program
 * nor a helper file behind. The GitLab site holds back the transfer, which keeps the clone going
 * for as long as the test needs. Processes are then looked up before and after the stop, and the
 * temporary folder is searched at the end.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startGitLabSite } from '../gitlab/startGitLabSite'
import { launchApp } from '../support/launchApp'

test.runIf(process.platform !== 'win32')(
  'closing the window ends a clone, with the programs that hold its password',
  async () => {
    const site = await startGitLabSite()
    onTestFinished(() => site.stop())
    await site.push({ message: 'One', files: { 'a.txt': 'one\n' } })
    // The application gets a temporary folder of its own, in which nobody else's files lie.
    const passing = mkdtempSync(join(tmpdir(), 'quartzmill-passing-'))
    onTestFinished(() => rmSync(passing, { recursive: true, force: true, maxRetries: 5 }))
    const app = await launchApp({ env: { TMPDIR: passing } })
    onTestFinished(() => app.stop())
    const held = site.hold(/^POST .*git-upload-pack/)
    await app.page.evaluate(
      async (host, personalAccessToken) => {
        await window.quartzMill.connectGitLab({ host, personalAccessToken })
        const [project] = await window.quartzMill.refreshGitLabProjects()
        // Not awaited, since the clone cannot finish while its request is held. Its failure is
        // expected and is swallowed.
        window.quartzMill.cloneGitLabProject(project!.id).catch(() => {})
      },
      site.url,
      site.account.token,
    )
    await held.arrived
    const running = () =>
      execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).includes(`oauth2@${new URL(site.url).host}`)
    // Shows that the search does find the clone; without this, finding nothing later would prove
    // nothing.
    expect(running()).toBe(true)
    await app.stop()
    // Polls, as the programs may take a moment to disappear after the application has ended.
    await expect.poll(running).toBe(false)
    expect(readdirSync(passing).filter(name => name.startsWith('quartzmill-askpass-'))).toEqual([])
  },
)

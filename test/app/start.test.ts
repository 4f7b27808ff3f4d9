/*
 * Checks a first launch from both ends: the page has to get its workspace and version from the
 * back end, and a stopped app has to leave a single database file, closed to other users.
 */
import { mkdtemp, readdir, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { launchApp } from '../support/launchApp'

test('a fresh start shows the page, which reaches the back end through the bridge', async () => {
  const app = await launchApp()
  try {
    const { activeWorkspace, appVersion } = await app.page.evaluate(() => window.quartzMill.bootstrap())
    expect([activeWorkspace.name, appVersion]).toEqual(['Default', expect.stringMatching(/^\d+\.\d+/)])
    await app.page.waitForFunction(() => document.body.textContent.includes('Connect'))
  } finally {
    await app.stop()
  }
})

test.runIf(process.platform !== 'win32')(
  'its data is one file in the end, which nobody else can read',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'quartzmill-start-'))
    // The app has to create this inner folder itself, so the permissions checked below are its own
    // doing and not that of mkdtemp.
    const dataDir = join(folder, 'data')
    // Keeps the nine permission bits and writes them in octal: a mode of 0o100600 becomes "600".
    const permissions = async (path: string) => ((await stat(path)).mode & 0o777).toString(8)
    try {
      // The folder is read only after the stop, since SQLite can keep further files beside an open
      // database.
      await (await launchApp({ dataDir })).stop()
      const files = (await readdir(dataDir)).filter(name => name.startsWith('quartzmill'))
      expect(files).toEqual(['quartzmill.sqlite'])
      expect([await permissions(dataDir), await permissions(join(dataDir, files[0]!))]).toEqual([
        '700',
        '600',
      ])
    } finally {
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    }
  },
)

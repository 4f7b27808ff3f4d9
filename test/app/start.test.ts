import { expect, test } from 'vitest'
import { launchApp } from '../support/launchApp'

test('a fresh start shows the page, which reaches the back end through the bridge', async () => {
  const app = await launchApp()
  try {
    expect(await app.page.evaluate(() => Object.keys(window.quartzMill).length)).toBe(168)
    const { activeWorkspace, appVersion } = await app.page.evaluate(() => window.quartzMill.bootstrap())
    expect([activeWorkspace.name, appVersion]).toEqual(['Default', expect.stringMatching(/^\d+\.\d+/)])
    await app.page.waitForFunction(() => document.body.textContent.includes('Connect'))
  } finally {
    await app.stop()
  }
})

/*
 * Fills a data folder with 1000 tickets and 500 docs before the app starts, then asks for the
 * ticket list from inside the page and expects all 1000 to come back.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { closeDb, getDb } from '../../main/store/database'
import { fillStore } from '../bench/fillStore'
import { launchApp } from '../support/launchApp'

test('opens on a mirror whose lists are too long for one message', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'quartzmill-large-'))
  process.env.QUARTZMILL_DATA_FOLDER = dataDir
  fillStore(getDb(), { tickets: 1000, commits: 0, events: 0, docs: 500, comments: 0 })
  // The store is closed before the launch, so the app opens the folder without this process still
  // holding its database.
  closeDb()
  const app = await launchApp({ dataDir })
  try {
    await app.page.waitForSelector('nav[aria-label="Primary views"]')
    expect(await app.page.evaluate(async () => (await window.quartzMill.listJiraTickets()).length)).toBe(1000)
  } finally {
    await app.stop()
    rmSync(dataDir, { recursive: true, force: true, maxRetries: 5 })
  }
})

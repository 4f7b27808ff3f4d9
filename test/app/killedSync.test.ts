/*
 * Checks what the application reports about a sync that its own sudden death cut off. A first
 * start is killed while a search request to Jira is held; a second start on the same data folder
 * must then show that run as failed instead of still running.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startAtlassianSite } from '../atlassian/startAtlassianSite'
import { launchApp } from '../support/launchApp'

test('after the process was killed in the middle of a sync, the next start tells truly how it went', async () => {
  const site = await startAtlassianSite()
  onTestFinished(() => site.stop())
  const dataDir = await mkdtemp(join(tmpdir(), 'quartzmill-killed-'))
  onTestFinished(() => rm(dataDir, { recursive: true, force: true, maxRetries: 5 }))

  const killed = await launchApp({ dataDir })
  const { email, apiToken = '' } = site.account
  await killed.page.evaluate(input => window.quartzMill.connectJira(input), {
    site: site.url,
    email,
    apiToken,
  })
  const search = site.hold('POST /rest/api/3/search/jql')
  // `void` keeps the sync's promise from being awaited, as it cannot settle while the search is
  // held.
  await killed.page.evaluate(() => void window.quartzMill.syncJira())
  await search.arrived
  const during = await killed.page.evaluate(() => window.quartzMill.getSyncStatus())
  // Makes sure that the running state was there before the kill, so that the later one is a real
  // change.
  expect(during).toMatchObject({ freshness: 'syncing', recentRuns: [{ status: 'running' }] })
  // SIGKILL cannot be caught, so the application has no chance to record the end of the sync, and
  // the next start has to work it out.
  killed.process.kill('SIGKILL')
  await killed.stop()

  const next = await launchApp({ dataDir })
  onTestFinished(next.stop)
  const status = await next.page.evaluate(() => window.quartzMill.getSyncStatus())
  const errorMessage = 'QuartzMill was closed before this sync finished.'
  expect(status).toMatchObject({ freshness: 'unknown', recentRuns: [{ status: 'failed', errorMessage }] })
})

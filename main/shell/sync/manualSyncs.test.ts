/*
 * Runs manual Jira syncs and Confluence refreshes through the page's requests, and checks what the
 * two test windows are told and which runs are stored. Single requests of the test site are held
 * or refused to reach moments such as a second start, a cancellation or a failure. Renaming the
 * sync_runs table makes recording itself fail. Store and windows are new for every test.
 */
import { setTimeout } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { openWindows } from '../../../platform'
import { confluenceRequests } from '../../../shared/confluence/confluence'
import { jiraRequests } from '../../../shared/jira/jira'
import { syncRequests } from '../../../shared/sync/sync'
import { connectTestWorkspace } from '../../atlassian/testing'
import { sleep } from '../../http/sleep'
import { getDb } from '../../store/database'
import { listSyncFreshnessForWorkspace } from '../../store/sync/syncFreshness'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask, testWindow } from '../testing'

vi.mock('../../../platform', { spy: true })
// The spy calls the real sleep until a test replaces it.
vi.mock('../../http/sleep', { spy: true })

const { jiraSync, jiraCancelSync } = jiraRequests
const PROJECTS = 'GET /rest/api/3/project/search'
let windows: ReturnType<typeof testWindow>[]

beforeEach(() => {
  openTestStore()
  windows = [testWindow(), testWindow()]
  vi.mocked(openWindows).mockReturnValue(windows)
})

const runs = () => ask(syncRequests.syncRunsList)
/**
 * A set, since the number of progress messages does not matter here, just which channels were
 * used.
 */
const channels = (window = windows[0]!) => new Set(window.told.map(({ channel }) => channel))

test('a Jira sync tells its progress to the window that asked, and its end to all', async () => {
  const { site, connection } = await connectTestWorkspace()
  site.addIssue()
  const { projectsSynced, selectedProjects } = await ask(jiraSync, {}, windows[0])
  expect(channels(windows[0])).toEqual(new Set(['jira:syncProgress', 'sync:statusChanged']))
  expect(channels(windows[1])).toEqual(new Set(['sync:statusChanged']))

  const projectIds = [selectedProjects[0]!.id, 'another']
  // The ids are sent in reverse, yet the run below has them sorted and joined by commas, so one
  // choice gives one scopeKey in whatever order it was made.
  await ask(jiraSync, { projectIds: [...projectIds].reverse(), includeConfluence: true })
  const run = { providerId: 'jira', trigger: 'manual', status: 'success', connectionId: connection.id }
  expect(await runs()).toMatchObject([
    { ...run, scopeType: 'jira-project', scopeKey: projectIds.sort().join(',') },
    { ...run, scopeType: 'provider', scopeKey: 'jira', summary: { projects: projectsSynced, warnings: [] } },
  ])
  expect(listSyncFreshnessForWorkspace('default')).toEqual([])
})

test('one Jira sync at a time, until it ends or is cancelled', async () => {
  const { site } = await connectTestWorkspace()
  expect(await ask(jiraCancelSync)).toEqual({ cancelled: false })
  const search = site.hold('POST /rest/api/3/search/jql')
  const syncing = ask(jiraSync)
  await search.arrived
  await expect(ask(jiraSync)).rejects.toThrow('Error: A Jira sync is already running for this workspace.')
  expect(await ask(jiraCancelSync)).toEqual({ cancelled: true })
  // The sync settles before the held search is released: cancelling has to cut a waiting request
  // short, not wait for its answer.
  expect(await syncing).toMatchObject({ cancelled: true })
  search.release()
  expect(await runs()).toMatchObject([{ status: 'cancelled' }])
  expect(await ask(jiraSync)).toMatchObject({ cancelled: false })
})

test('a sync that fails says why, in its record as on the page, and frees its place', async () => {
  const { site } = await connectTestWorkspace()
  const recover = site.on(PROJECTS, 400)
  const errorMessage = 'Jira request failed with HTTP 400.'
  await expect(ask(jiraSync, { includeComments: true })).rejects.toThrow(`Error: ${errorMessage}`)
  expect(await runs()).toMatchObject([{ status: 'failed', errorMessage, summary: { projectIds: [] } }])
  expect(channels()).toEqual(new Set(['sync:statusChanged']))
  recover()

  getDb().exec('ALTER TABLE sync_runs RENAME TO away')
  // Here the store fails rather than Jira. The sync after it still starts, which shows that the
  // slot was given back, and the list then holds 2 runs: the HTTP 400 failure and the last
  // success.
  await expect(ask(jiraSync)).rejects.toThrow('no such table')
  getDb().exec('ALTER TABLE away RENAME TO sync_runs')
  await ask(jiraSync)
  expect(await runs()).toHaveLength(2)
})

test('a sync whose end finds the disk full is over all the same', async () => {
  const { site } = await connectTestWorkspace()
  // Cuts each sleep to 20 ms, so that waiting between attempts to store the end of the run fits
  // into the test.
  vi.mocked(sleep).mockImplementation(() => setTimeout(20))
  const projects = site.hold(PROJECTS)
  const syncing = ask(jiraSync)
  await projects.arrived
  // The table disappears after the run was started and before it ends, so it is the end that
  // cannot be written.
  getDb().exec('ALTER TABLE sync_runs RENAME TO away')
  projects.release()
  expect(await syncing).toMatchObject({ projectsSynced: 1 })
  getDb().exec('ALTER TABLE away RENAME TO sync_runs')
  // Polled, because the end is stored some time after the caller has its result.
  await expect.poll(runs).toMatchObject([{ status: 'success' }])
})

test('a Confluence refresh is partial while a text is missing', async () => {
  const { site } = await connectTestWorkspace()
  const created = '2026-03-01T12:00:00.000Z'
  const authorId = site.account.accountId
  const version = { number: 1, created, authorId }
  site.pages.push({
    id: '1',
    spaceId: '65537',
    title: '',
    status: 'current',
    authorId,
    created,
    version,
    body: '',
  })
  // The text of the page is refused to the first refresh and served to the second, which turns the
  // outcome from partial to success.
  site.on('GET /wiki/api/v2/pages/1', 400, 1)
  const refresh = (spaceKeys?: string[]) => ask(confluenceRequests.confluenceRefreshDocs, { spaceKeys })
  expect(await refresh(['QM'])).toMatchObject({ bodyPrefetchFailures: 1 })
  expect(await refresh()).toMatchObject({ bodiesPrefetched: 1 })
  expect(await runs()).toMatchObject([
    { status: 'success', scopeType: 'provider', scopeKey: 'confluence', summary: { docs: 1, spaceKeys: [] } },
    { status: 'partial', scopeType: 'confluence-space', scopeKey: 'QM' },
  ])
})

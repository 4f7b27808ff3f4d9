/*
 * Runs refreshes of the page cache against a simulated Atlassian site and a test store, then
 * checks both what was stored and what was asked. A test connects a workspace, puts pages into the
 * site, refreshes, changes the site and refreshes again. State lives on between refreshes in the
 * store, so a later refresh depends on what an earlier one stored or failed to store. The site
 * records its requests, and tests empty that record just before the step whose cost they measure.
 * Held answers and a shifted clock stand in for changes that come in the middle of a refresh or a
 * day later.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { JiraSyncProgress } from '../../../shared/jira/jiraSync'
import type { AskedRequest } from '../../../test/atlassian/site'
import type { SitePage } from '../../../test/atlassian/siteData'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { sleep } from '../../http/sleep'
import {
  getConfluenceDocumentFromDb,
  getConfluenceSearchCoverage,
  listConfluenceDocsMissingBodies,
} from '../../store/confluence/confluenceDocs'
import { removeConnectionFromDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { getSyncMetadata } from '../../store/sync/syncMetadata'
import { openTestStore } from '../../store/testing/openTestStore'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { createCancellation } from '../../sync/syncRegistry'
import { connectTestWorkspace } from '../testing'
import { searchCachedConfluenceDocs } from './cachedDocs'
import { checkConfluenceFreshness } from './checkConfluenceFreshness'
import { confluenceProviderSync } from './confluenceProviderSync'
import { docId } from './pages'
import { refreshConfluenceDocs } from './refreshDocs'

// The spy leaves the module in place, and the hook then makes `sleep` resolve at once, so waits
// between requests cost the tests no time. The reset has to come first, as it would also clear the
// resolved value.
vi.mock('../../http/sleep', { spy: true })
beforeEach(() => {
  vi.mocked(sleep).mockReset().mockResolvedValue()
  openTestStore()
})

/** Makes pages that are numbered from 1, each last changed an hour after the one before. */
function addPages(site: AtlassianSite, count: number): SitePage[] {
  const authorId = site.account.accountId
  for (let number = 1; number <= count; number += 1) {
    // Hours beyond 23 run over into later days: page 60 is dated 3 January, 12:00, and page 1000
    // is dated 11 February, 16:00. A higher number therefore means a newer page.
    const created = new Date(Date.UTC(2026, 0, 1, number)).toISOString()
    site.pages.push({
      id: String(number),
      spaceId: '65537',
      title: `Page ${number}`,
      status: 'current',
      authorId,
      created,
      version: { number: 1, created, authorId },
      body: `<p>Text ${number}</p>`,
    })
  }
  return site.pages
}

/**
 * Only the time of the version moves, not its number, since lists are sorted and cut off by time.
 * The clock must be past the times given by `addPages`, or the page wouldn't come first.
 */
function change(page: SitePage, body: string): void {
  page.body = body
  page.version = { ...page.version, created: new Date().toISOString() }
}

/**
 * Gives the ids of pages asked for singly, in the order of the requests. Paths of lists end in
 * "pages" without a number and are left out; a page asked for twice appears twice.
 */
const bodiesAsked = (site: AtlassianSite) =>
  site.requests.flatMap(({ path }) => (/pages.\d+$/.test(path) ? [Number(path.split('/').at(-1))] : []))

test('fills the cache over several refreshes, newest first, and lists only what changed', async () => {
  const { site, connection } = await connectTestWorkspace()
  const pages = addPages(site, 60)
  // The archived page stays out of the total of 60, because lists ask for current pages only.
  site.pages.push({ ...pages[0]!, id: '61', title: 'Of years ago', status: 'archived' })
  const first = await refreshConfluenceDocs()
  expect(first).toMatchObject({ bodiesPrefetched: 25, bodyPrefetchFailures: 0 })
  expect(getConfluenceSearchCoverage(connection.id).totalDocs).toBe(60)
  expect(first.docs.map(({ title }) => title)).toEqual(
    Array.from({ length: 25 }, (_, index) => `Page ${60 - index}`),
  )
  // With 25 texts a refresh, the first reads pages 60 down to 36.
  expect(Math.min(...bodiesAsked(site))).toBe(36)

  change(pages[4]!, '<p>New</p>')
  site.requests = []
  expect((await refreshConfluenceDocs()).bodiesPrefetched).toBe(25)
  expect(site.asked('GET /wiki/api/v2/pages')).toHaveLength(1)
  // Page 5 changed and takes the first of the 25 places. The other 24 go to the newest unread
  // pages, 35 down to 12, which leaves ten for the third refresh. Texts are read four at a time,
  // so the order of requests isn't fixed and the ids are sorted as numbers.
  expect(bodiesAsked(site).sort((a, b) => a - b)).toEqual([
    5,
    ...Array.from({ length: 24 }, (_, i) => 12 + i),
  ])
  await refreshConfluenceDocs()
  expect(getConfluenceSearchCoverage(connection.id)).toEqual({ totalDocs: 60, bodiesIndexed: 60 })
  site.requests = []
  expect(await refreshConfluenceDocs()).toMatchObject({ bodiesPrefetched: 0, bodyPrefetchFailures: 0 })
  expect(bodiesAsked(site)).toEqual([])
})

test('reads the texts of the space that is shown before those of others, and to the last', async () => {
  const { site, connection } = await connectTestWorkspace()
  site.spaces.push({ id: '7', key: 'BUSY', name: 'Busy' })
  // Pages 31 to 130 go to the busy space, so the 30 that stay in QM are the oldest. By age alone
  // their texts would be read last.
  for (const page of addPages(site, 130).slice(30)) page.spaceId = '7'
  saveWorkspacePreferencesToDb('default', { activeConfluenceSpaceId: 'QM' })
  let refreshes = 0
  while ((await checkConfluenceFreshness(connection))?.freshness === 'changes_available') {
    await refreshConfluenceDocs()
    refreshes += 1
  }
  // The titles say "Page", so a search for "Text" finds only pages whose body was read.
  expect(searchCachedConfluenceDocs('Text', 100, 'QM')).toHaveLength(30)
  // Three refreshes read 75 texts at the most, so the loop ends while texts of the busy space are
  // still unread.
  expect(refreshes).toBe(3)
})

test('a new space costs no second listing of the others', async () => {
  const { site, connection } = await connectTestWorkspace()
  const pages = addPages(site, 600)
  await refreshConfluenceDocs()
  site.spaces.push({ id: '7', key: 'NEW', name: 'New' })
  // The copy keeps the time of page 1, the oldest. A list that stops at what was known before
  // wouldn't reach it, so the new space needs a list of its own.
  site.pages.push({ ...pages[0]!, id: '601', spaceId: '7', title: 'Moved here with its history' })
  site.requests = []
  await refreshConfluenceDocs()
  expect(searchCachedConfluenceDocs('history', 9, 'NEW')).toHaveLength(1)
  // Listing everything anew would take three answers, as one holds 250 pages at the most.
  expect(site.asked('GET /wiki/api/v2/pages')).toHaveLength(2)
  site.requests = []
  expect((await checkConfluenceFreshness(connection))?.pendingSummary).toMatchObject({ changedDocs: 0 })
})

test('what changes while a refresh runs belongs to the next', async () => {
  const { site, connection } = await connectTestWorkspace()
  addPages(site, 1)
  // Only `Date` is faked. Real timers go on working for the requests that the test waits for.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:00:00.000Z') })
  const listing = site.hold('GET /wiki/api/v2/pages')
  // The space is chosen by its id, yet its cursor is stored under its key, QM.
  const refreshing = refreshConfluenceDocs({ spaceKeys: ['65537'] })
  await listing.arrived
  vi.setSystemTime('2026-03-01T13:00:00.000Z')
  listing.release()
  await refreshing
  vi.useRealTimers()
  // The cursor holds the time at which the refresh began. With 13:00, a page changed after the
  // list was made but before the answer came would be missed next time.
  expect(getSyncMetadata(connection.id, 'confluence-pages:QM')).toEqual({
    spaceKeys: ['QM'],
    lastSyncedAt: '2026-03-01T12:00:00.000Z',
    docsSynced: 1,
  })
})

test('a page that changed never keeps its earlier text', async () => {
  const { site, connection } = await connectTestWorkspace()
  const [page, gone] = addPages(site, 2)
  await refreshConfluenceDocs()
  const body = () => getConfluenceDocumentFromDb(docId(connection.id, '1'))?.body.body
  expect(body()).toBe('Text 1')

  change(page!, '<p>New</p>')
  change(gone!, '')
  const recover = site.on('GET /wiki/api/v2/pages/1', 503)
  site.on('GET /wiki/api/v2/pages/2', 404)
  // Both reads count as failures, but they end differently. After the 503, page 1 stays among
  // those to be read; after the 404, page 2 is settled and isn't asked for again.
  expect(await refreshConfluenceDocs()).toMatchObject({ bodiesPrefetched: 0, bodyPrefetchFailures: 2 })
  expect(body()).toBe('')
  expect(listConfluenceDocsMissingBodies(connection.id, 9)).toMatchObject([{ title: 'Page 1' }])

  recover()
  site.requests = []
  expect(await refreshConfluenceDocs()).toMatchObject({ bodiesPrefetched: 1, bodyPrefetchFailures: 0 })
  expect(body()).toBe('New')
  expect(bodiesAsked(site)).toEqual([1])
})

test.each([
  { name: 'goes on where it broke off', link: 200, asked: [0, 250, 750] },
  { name: 'begins anew when its link is no longer taken', link: 404, asked: [0, 250, 750, 0, 250, 500, 750] },
])('a refresh $name, and misses nothing that changed since', async ({ link, asked }) => {
  const { site, connection } = await connectTestWorkspace()
  const pages = addPages(site, 1000)
  // A cursor of the test site is the encoded position at which the answer starts. The first
  // request has none and counts as 0.
  const startOf = ({ query }: AskedRequest) => Number(Buffer.from(query.cursor ?? '', 'base64url').toString())
  const isLast = (request: AskedRequest) => startOf(request) === 750
  site.on(isLast, 400, 1)
  await expect(refreshConfluenceDocs()).rejects.toThrow('Confluence request failed with HTTP 400.')
  expect(getConfluenceSearchCoverage(connection.id).totalDocs).toBe(750)

  // Page 1000 was already listed in the first answer, so going on from 750 alone would miss this
  // change.
  change(pages[999]!, '<p>Changed</p>')
  if (link !== 200) site.on(isLast, link, 1)
  site.requests = []
  const told: string[] = []
  await confluenceProviderSync.run(createCancellation(), (_, progress) =>
    told.push((progress as JiraSyncProgress).message),
  )
  // The answer at 0 holds the changed page, so the list goes on to 250, where nothing is recent
  // enough and it stops. Then comes the saved link to 750. If that is refused, the four answers
  // are read from the start.
  expect(site.asked('GET /wiki/api/v2/pages').map(startOf)).toEqual(asked)
  expect(told[0]).toMatch(/^Reading Confluence pages · \d+$/)
  // The separator of thousands depends on the locale, so any character but a digit will do.
  expect(told.at(-1)).toMatch(/^Read Confluence pages · 1\D\d{3}$/)
  expect(getConfluenceSearchCoverage(connection.id).totalDocs).toBe(1000)
  expect(getConfluenceDocumentFromDb(docId(connection.id, '1000'))?.body.body).toBe('Changed')
  site.requests = []
  await refreshConfluenceDocs()
  expect(site.asked('GET /wiki/api/v2/pages').map(startOf)).toEqual([0, 250])
})

test('drops what was deleted or archived, and keeps texts of an earlier format until they are read anew', async () => {
  const { site, connection } = await connectTestWorkspace()
  const [kept, deleted, archived, hidden] = addPages(site, 4)
  await refreshConfluenceDocs()
  // Marks the stored texts as being of an earlier format, which has them read again although no
  // page changed.
  getDb().exec(`UPDATE confluence_docs SET body_format = NULL, body_md = 'Earlier'`)
  deleted!.status = 'trashed'
  archived!.status = 'archived'
  kept!.body = '<p>Anew</p>'
  site.on(`GET /wiki/api/v2/pages/${hidden!.id}`, 404)
  const text = (page?: SitePage) => getConfluenceDocumentFromDb(docId(connection.id, page!.id))?.body.body

  const recover = site.on('GET /wiki/api/v2/pages/1', 503, 9)
  await refreshConfluenceDocs()
  // Unlike a changed page, these keep their old text when reading fails, since it still says the
  // same. Only the trashed and the archived page are dropped.
  expect([kept, deleted, archived, hidden].map(text)).toEqual(['Earlier', undefined, undefined, 'Earlier'])
  recover()
  expect(await refreshConfluenceDocs()).toMatchObject({ bodiesPrefetched: 1, bodyPrefetchFailures: 0 })
  expect([kept, hidden].map(text)).toEqual(['Anew', 'Earlier'])
})

test('once a day, ends as Confluence shows it what no new version tells of', async () => {
  const { site, connection } = await connectTestWorkspace()
  site.spaces.push({ id: '7', key: 'OPS', name: 'Operations' })
  const [closed, moved, deleted, hidden] = addPages(site, 260)
  closed!.restricted = true
  await refreshConfluenceDocs()
  // At 25 texts a refresh, the 259 visible pages need eleven refreshes, so that later requests for
  // texts come from the changes below alone.
  while ((await checkConfluenceFreshness(connection))?.freshness === 'changes_available')
    await refreshConfluenceDocs()
  const spaceOf = (page?: SitePage) => getConfluenceDocumentFromDb(docId(connection.id, page!.id))?.spaceId
  const shown = () => [closed, moved, deleted, hidden].map(spaceOf)
  expect(shown()).toEqual([undefined, 'QM', 'QM', 'QM'])

  // None of these four changes touches a version, so a list cut off by time wouldn't show them.
  closed!.restricted = false
  moved!.spaceId = '7'
  deleted!.status = 'trashed'
  hidden!.restricted = true
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3_600_000 })
  expect((await checkConfluenceFreshness(connection))?.freshness).toBe('changes_available')
  // Someone with an expired token is told of no pages, which is no reason to drop any.
  const signedOut = [
    site.on(/wiki.api.v2.pages/, { body: { results: [] } }),
    site.on('GET /rest/api/3/myself', 401),
  ]
  await expect(refreshConfluenceDocs()).rejects.toThrow('Jira rejected the saved credentials.')
  expect(getConfluenceSearchCoverage(connection.id).totalDocs).toBe(259)
  for (const recover of signedOut) recover()

  site.requests = []
  // The second answer doesn't come: the next refresh goes on from there.
  site.on(({ path, query }) => path.endsWith('/pages') && !!query.cursor, 400, 1)
  await expect(refreshConfluenceDocs()).rejects.toThrow('with HTTP 400')
  await refreshConfluenceDocs()
  expect(shown()).toEqual(['QM', 'OPS', undefined, undefined])
  expect(getConfluenceSearchCoverage(connection.id)).toEqual({ totalDocs: 258, bodiesIndexed: 258 })
  // Only the page that was opened needs its text. The moved one gets its new space from the list
  // and keeps the text it has.
  expect(bodiesAsked(site)).toEqual([1])
  expect((await checkConfluenceFreshness(connection))?.freshness).toBe('up_to_date')
  site.requests = []
  await refreshConfluenceDocs()
  expect(site.asked('GET /wiki/api/v2/pages')).toHaveLength(1)
  vi.useRealTimers()
})

test('a listing that failed, or whose connection has gone, moves no cursor', async () => {
  const { site, connection } = await connectTestWorkspace()
  addPages(site, 1)
  const recover = site.on('GET /wiki/api/v2/pages', 400)
  await expect(refreshConfluenceDocs()).rejects.toThrow('Confluence request failed with HTTP 400.')
  expect(getSyncMetadata(connection.id, 'confluence-pages:QM')).toBeUndefined()

  recover()
  const listing = site.hold('GET /wiki/api/v2/pages')
  const refreshing = refreshConfluenceDocs()
  await listing.arrived
  // The connection goes while the answer is held back, so the refresh finds it missing when it
  // comes to store the pages, and writes nothing.
  removeConnectionFromDb(connection.id)
  listing.release()
  await expect(refreshing).rejects.toThrow('Connect Jira before loading Confluence docs.')
  for (const table of ['confluence_docs', 'confluence_spaces', 'sync_metadata'])
    expect(getDb().prepare(`SELECT * FROM ${table}`).all()).toEqual([])
  await expect(refreshConfluenceDocs()).rejects.toThrow('Connect Jira before loading Confluence docs.')
})

/*
 * Runs whole syncs against a simulated Atlassian site and compares what the local database holds
 * afterwards with what the site has. A test fills the site, syncs, changes the site's state
 * directly and syncs again. Cursors and deletion records stay in the database between the syncs of
 * one test, so what a run reads depends on the runs before it. Handlers set with `site.on` change
 * or delay answers until the function it returns is called, which is how failures, late pages and
 * an outdated search are played.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { SiteHistory } from '../../../test/atlassian/siteData'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import type { Reply } from '../../../test/support/site/interceptions'
import { getDb } from '../../store/database'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { getJiraTicket } from '../jira/tickets'
import { atlassianSite } from '../readAccess'
import { createCachedTicket } from '../tickets/createCachedTicket'
import { updateCachedJiraTicket } from '../tickets/updateCachedTicket'
import { deletionSweepDecision, reconcileSyncScope } from './deletedTickets'
import { getProjectCursor } from './projectCursor'
import { answerSmallPages, connectMirror } from './testing'

// Several tests fake `Date`; without this, the moved clock would carry over into the next test.
afterEach(() => void vi.useRealTimers())

const HOUR = 3_600_000
/**
 * Reads the clock at each call, so under a faked clock it counts from the faked time. A negative
 * span gives a time in the future.
 */
const ago = (ms: number) => new Date(Date.now() - ms).toISOString()
const SEARCH = 'POST /rest/api/3/search/jql'

const moved = (id: string, created: string): SiteHistory => ({
  id,
  authorId: '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90',
  created,
  items: [{ field: 'status', from: '10000', to: '10001' }],
})

/** Finds the searches for whole tickets, not for keys. */
const ticketPages = (site: AtlassianSite) =>
  site.asked(SEARCH).filter(({ body }) => (body.fields as string[]).length > 1)

function addIssues(site: AtlassianSite, count: number, updated: (index: number) => string) {
  for (let index = 0; index < count; index += 1)
    site.addIssue({ updated: updated(index), created: ago(9000 * HOUR) })
}

// At ten tickets a page, the five pages of newest tickets end after 50, in the middle of the
// crowded minute. A backfill that went on strictly before the oldest time seen would skip the
// others that share it.
test('loses no ticket of hundreds that were changed in one minute', async () => {
  const { site, connection, sync } = await connectMirror()
  answerSmallPages(site, 10)
  // Keeps the first 17 characters, up to the colon after the minutes. The seconds come from `index
  // % 60`, so tickets 0, 60, 120, 180 and 240 share second 00.
  const minute = ago(99 * HOUR).slice(0, 17)
  addIssues(site, 270, index => `${minute}${String(index % 60).padStart(2, '0')}.000Z`)
  addIssues(site, 10, index => ago((200 + index) * HOUR))
  const result = await sync()
  // The count in the warning is five pages times the full page size of 100, whatever the pages
  // really held.
  expect(result.warnings).toContain(
    'QM: project issue sync capped at 500 tasks; backfill will continue on future syncs.',
  )
  expect(listTicketsFromDb(connection.id).length).toBeGreaterThanOrEqual(270)
  await sync()
  expect(listTicketsFromDb(connection.id)).toHaveLength(280)
})

test('loses no ticket of the hour that comes twice when the clocks go back', async () => {
  const { site, connection, sync } = await connectMirror()
  answerSmallPages(site, 10)
  // US Eastern clocks go back from 02:00 to 01:00 at this moment. The tickets are two minutes
  // apart, from 40 minutes before it (index 0) to 138 minutes after it (index 89), so local times
  // such as 01:30 occur in both passes of the hour.
  const change = Date.parse('2025-11-02T06:00:00.000Z')
  addIssues(site, 90, index => new Date(change + (index - 20) * 120_000).toISOString())
  await sync()
  await sync()
  expect(listTicketsFromDb(connection.id)).toHaveLength(90)
})

test('is complete after a few runs, however lively the project was before the first', async () => {
  const { site, connection, sync } = await connectMirror()
  answerSmallPages(site, 10)
  const projectId = `${connection.id}:project:10010`
  const isBackfilling = () => !!getProjectCursor(connection.id, projectId)?.backfillBefore
  addIssues(site, 300, index => ago(10 * 60_000 + index * 5000))
  await sync()
  expect(isBackfilling()).toBe(true)
  // No deletion check is recorded while older tickets may still be on their way.
  expect(getSyncMetadata(connection.id, reconcileSyncScope(projectId))).toBeUndefined()
  for (let runs = 0; runs < 2 && isBackfilling(); runs += 1) await sync()
  expect(listTicketsFromDb(connection.id)).toHaveLength(300)
  await sync()
  // Most of the tickets lie within the 30 minutes of overlap and are asked for again, yet the run
  // stops after one page, because that page is known already.
  expect(ticketPages(site)).toHaveLength(1)
})

test('a change to many tickets costs no second reading of the whole project', async () => {
  const { site, connection, sync } = await connectMirror()
  answerSmallPages(site, 10)
  addIssues(site, 200, index => ago((10 + index) * HOUR))
  await sync()
  for (const issue of site.issues.slice(0, 70)) Object.assign(issue, { updated: ago(0), summary: 'Changed' })
  await sync()
  // The 70 changed tickets fill seven pages, two more than the reading of the newest takes, so the
  // backfill has to fetch the rest. It must stop once it meets known tickets: the whole project
  // would be 20 pages.
  expect(ticketPages(site).length).toBeLessThan(15)
  expect(listTicketsFromDb(connection.id).filter(({ title }) => title === 'Changed')).toHaveLength(70)
})

test('a page does not undo what was edited here while it was on its way', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(HOUR))
  await sync()
  const ticketId = listTicketsFromDb(connection.id).find(({ key }) => key === 'QM-1')!.id
  for (const issue of site.issues) Object.assign(issue, { updated: ago(0), summary: 'Changed in Jira' })
  // The page is made before the edit and handed over after it, so it still has the old title of
  // QM-1. Only that ticket may be passed over: QM-2 comes with the same page and must be stored.
  const editMeanwhile = async (_: unknown, answer: () => Reply) => {
    const page = answer()
    await updateCachedJiraTicket({ ticketId, patch: { title: 'Changed here' } })
    return page
  }
  site.on(SEARCH, editMeanwhile, 1)
  await sync()
  const titles = () => listTicketsFromDb(connection.id).map(({ key, title }) => [key, title])
  const expected = [
    ['QM-1', 'Changed here'],
    ['QM-2', 'Changed in Jira'],
  ]
  expect(titles()).toEqual(expected)
  await sync()
  expect(titles()).toEqual(expected)
})

test('a search that does not know yet what was edited here undoes nothing', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 1, () => ago(60_000))
  await sync()
  const [ticket] = listTicketsFromDb(connection.id)
  let known: Reply | undefined
  // The first answer is kept and repeated for each later search, so the sync after the edit is
  // told the title from before it.
  const forget = site.on(SEARCH, (_, answer) => {
    known ??= answer()
    return known
  })
  await sync()
  await updateCachedJiraTicket({ ticketId: ticket!.id, patch: { title: 'Changed here' } })
  await sync()
  expect(listTicketsFromDb(connection.id)).toMatchObject([{ title: 'Changed here' }])
  forget()
  // Ten minutes later Jira's word counts again, even though the summary is changed here without a
  // new update time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR / 6 })
  site.issues[0]!.summary = 'As in Jira'
  await sync()
  expect(listTicketsFromDb(connection.id)).toMatchObject([{ title: 'As in Jira' }])
})

test.each([-2, 2])('sees every change on a machine whose clock is %i hours ahead', async hoursAhead => {
  let now = Date.now()
  const { site, connection, sync } = await connectMirror({ now: () => now })
  addIssues(site, 1, () => ago(9 * HOUR))
  for (const title of ['One', 'Two', 'Three']) {
    // Each step of 40 minutes is longer than the overlap of 30. Were the cursor taken from a clock
    // two hours ahead, the next run would ask for changes from 90 minutes after the last one, and
    // miss this one, made 39 minutes after it.
    now += 40 * 60_000
    Object.assign(site.issues[0]!, { summary: title, updated: new Date(now - 60_000).toISOString() })
    vi.useFakeTimers({ toFake: ['Date'], now: now + hoursAhead * HOUR })
    await sync()
    expect(listTicketsFromDb(connection.id)).toMatchObject([{ title }])
  }
})

test('stores no ticket without its story points because Jira was busy, or a sync was stopped', async () => {
  const { site, connection, sync, cancel } = await connectMirror()
  const fields = 'GET /rest/api/3/field'
  site.addIssue({ storyPoints: 5, updated: ago(HOUR) })
  const calm = site.on(fields, { status: 429, headers: { 'retry-after': '0' } })
  expect((await sync()).warnings?.[0]).toMatch(/^QM: ticket sync failed: Jira request failed with HTTP 429/)
  calm()
  const held = site.hold(fields)
  const stopped = sync()
  await held.arrived
  // This reading starts while the sync waits for the same list of fields. Cancelling the sync must
  // not make it fail or leave out the story points.
  const reading = getJiraTicket(atlassianSite(connection, 'jira-read'), 'QM-1')
  cancel()
  expect(await stopped).toMatchObject({ cancelled: true })
  held.release()
  const whole = { customFields: { storyPoints: 5 } }
  expect(await reading).toMatchObject(whole)
  await sync()
  expect(listTicketsFromDb(connection.id)).toMatchObject([whole])
})

test('a failed page leaves the cursor where it was', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 150, index => ago((10 + index) * HOUR))
  // Only requests for a following page carry a token, so the first 100 tickets arrive and the
  // other 50 fail. The cursor is saved with the last page, hence there is none yet and the next
  // run starts from the beginning.
  const restore = site.on(({ body }) => !!body.nextPageToken, 400)
  expect((await sync()).warnings).toEqual(['QM: ticket sync failed: Jira request failed with HTTP 400.'])
  expect(getProjectCursor(connection.id, `${connection.id}:project:10010`)).toBeUndefined()
  restore()
  await sync()
  expect(listTicketsFromDb(connection.id)).toHaveLength(150)
})

// A running backfill comes before all else. After that, a time that is absent, unreadable, in the
// future or at least a day old asks for a full sweep, and only a more recent one for a comparison
// of counts.
test.each([
  [{ backfillActive: true }, 'skip-backfill'],
  [{}, 'sweep-due'],
  [{ lastReconciledAt: 'never' }, 'sweep-due'],
  [{ lastReconciledAt: ago(24 * HOUR) }, 'sweep-due'],
  [{ lastReconciledAt: ago(-24 * HOUR) }, 'sweep-due'],
  [{ lastReconciledAt: ago(23 * HOUR) }, 'count-check'],
])('%o asks for %s', (input, decision) => {
  expect(deletionSweepDecision({ backfillActive: false, now: Date.now(), ...input })).toBe(decision)
})

test('marks what Jira no longer has, also when it was only just made', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 4, index => ago((10 + index) * HOUR))
  await sync()
  const keys = () => listTicketsFromDb(connection.id).map(({ key }) => key)
  const scope = reconcileSyncScope(`${connection.id}:project:10010`)

  const [gone] = site.issues.splice(1, 1)
  site.issues.splice(2, 1)
  site.addIssue({ key: 'QM-9' })
  await sync()
  expect(keys()).toEqual(['QM-9', 'QM-1', 'QM-3'])
  site.issues.pop()
  site.issues.pop()

  // While Jira refuses the account, tickets that it doesn't return prove nothing, so all three
  // stay.
  const signedOut = site.on('GET /rest/api/3/myself', 401)
  expect((await sync()).warnings).toEqual([
    'QM: deletion reconciliation failed: Jira rejected the saved credentials. Reconnect Jira and try again.',
  ])
  expect(keys()).toHaveLength(3)
  signedOut()
  expect((await sync()).warnings).toEqual([
    'QM: marked 2 cached tasks deleted because Jira no longer returned them.',
  ])
  expect(keys()).toEqual(['QM-1'])

  Object.assign(gone!, { updated: ago(0) })
  site.issues.push(gone!)
  // A check an hour ago makes no sweep due, so QM-2 has to come back through the ordinary reading
  // of updated tickets.
  saveSyncMetadata(connection.id, 'jira', scope, { lastReconciledAt: ago(HOUR) })
  await sync()
  expect(keys()).toEqual(['QM-2', 'QM-1'])
})

test('stays whole while the search forgets tickets, and gets back what was lost', async () => {
  const { site, connection, sync } = await connectMirror({ settings: { forgets: 0.05 } })
  const histories = [moved('70', ago(20 * HOUR))]
  for (let index = 0; index < 150; index += 1) site.addIssue({ updated: ago((10 + index) * HOUR), histories })
  const stored = () => listTicketsFromDb(connection.id).length
  const scope = reconcileSyncScope(`${connection.id}:project:10010`)
  for (let day = 0; day < 10; day += 1) {
    // At 25 hours the sweep is due in each round. The change of five hours ago lies outside the
    // overlap, so the sweep has to find it.
    saveSyncMetadata(connection.id, 'jira', scope, { lastReconciledAt: ago(25 * HOUR) })
    // The ticket changed so long ago that only an earlier run could have found it, whose search forgot it.
    Object.assign(site.issues[day]!, { summary: 'Changed', updated: ago(5 * HOUR) })
    expect(await sync()).not.toHaveProperty('warnings')
    expect(stored()).toBe(150)
    expect(listTicketsFromDb(connection.id).filter(({ title }) => title === 'Changed')).toHaveLength(day + 1)
  }
  // All 150 tickets carry the same history entry with id 70, so its events must be kept for each
  // ticket and not once for the id.
  const withHistory = getDb().prepare('SELECT count(DISTINCT ticket_id) FROM ticket_status_events').pluck()
  expect(withHistory.get()).toBe(150)

  // Now that the search forgets everything, asking for tickets by their ids has to decide. Of the
  // 150, only the archived one and the one moved to another project may go, and none while that
  // request fails.
  site.settings.forgets = 1
  site.projects.push({ ...site.projects[0]!, id: '7', key: 'OPS' })
  Object.assign(site.issues[0]!, { archived: true })
  Object.assign(site.issues[1]!, { projectKey: 'OPS', key: 'OPS-1' })
  const projectIds = [`${connection.id}:project:10010`]
  const restore = site.on('POST /rest/api/3/issue/bulkfetch', 400)
  expect((await sync({ projectIds })).warnings).toEqual([
    'QM: deletion reconciliation failed: Jira request failed with HTTP 400.',
  ])
  expect(stored()).toBe(150)
  restore()
  expect((await sync({ projectIds })).warnings).toEqual([
    'QM: marked 2 cached tasks deleted because Jira no longer returned them.',
  ])
})

test('reads the tickets of an account in another language anew, once, for their priorities', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(10 * HOUR))
  await sync()
  // Emptied by hand, since the tickets themselves are too old for the ordinary reading: only the
  // changed language can make the next run read them again.
  getDb().exec('UPDATE tickets SET priority = NULL')
  site.account.locale = 'de_DE'
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR })
  await sync()
  expect(listTicketsFromDb(connection.id).map(({ priority }) => priority)).toEqual(['medium', 'medium'])
  expect(await sync()).toMatchObject({ ticketsSynced: 0 })
})

test('follows a project to its new key, and the old key to a new project', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(10 * HOUR))
  await sync()
  Object.assign(site.projects[0]!, { key: 'OLD' })
  site.boards = []
  for (const issue of site.issues)
    Object.assign(issue, { projectKey: 'OLD', key: issue.key.replace('QM', 'OLD') })
  // The new project's first ticket is QM-1, a key that the database still has for a ticket of the
  // renamed project. Tickets must therefore be matched by id, and the old one must give up its
  // key.
  site.projects.push({ ...site.projects[0]!, id: '7', key: 'QM' })
  site.addIssue({ projectKey: 'QM', summary: 'New' })
  const projectIds = ['7', '10010'].map(id => `${connection.id}:project:${id}`)
  await sync({ projectIds })
  const keys = () => listTicketsFromDb(connection.id).map(({ key }) => key)
  expect(keys().sort()).toEqual(['OLD-1', 'OLD-2', 'QM-1'])

  // A ticket was deleted in Jira, and another one was imported under its key.
  site.issues.splice(1, 1)
  site.addIssue({ projectKey: 'OLD', key: 'OLD-2' })
  await sync({ projectIds })
  expect(keys().sort()).toEqual(['OLD-1', 'OLD-2', 'QM-1'])
})

test('corrects the keys that the search still told wrongly when a project got a new one', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(10 * HOUR))
  await sync()
  site.projects[0]!.key = 'NEW'
  site.boards = []
  for (const issue of site.issues)
    Object.assign(issue, { projectKey: 'NEW', key: issue.key.replace('QM', 'NEW') })
  // Replaces only text that begins with the new key and a dash, so ticket keys are outdated while
  // the project's own key is not.
  const recover = site.on(SEARCH, (_, answer) => ({
    body: JSON.parse(JSON.stringify(answer().body).replaceAll('"NEW-', '"QM-')),
  }))
  const keys = () =>
    listTicketsFromDb(connection.id)
      .map(({ key }) => key)
      .sort()
  await sync()
  expect(keys()).toEqual(['QM-1', 'QM-2'])
  recover()
  // The tickets have no new update time, so it takes the sweep, due after a day, to correct their
  // keys.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * HOUR })
  await sync()
  expect(keys()).toEqual(['NEW-1', 'NEW-2'])
})

test('a ticket that was only just made hides no deletion', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(10 * HOUR))
  await sync()
  const made = await createCachedTicket({
    projectKey: 'QM',
    issueTypeId: '10101',
    title: 'New',
    description: '',
  })
  const [newest] = site.issues.splice(2, 1)
  site.on('POST /rest/api/3/issue/bulkfetch', (_, answer) => {
    // The newest ticket is there for whoever asks by its id, but the search doesn't know of it yet.
    site.issues.push(newest!)
    const reply = answer()
    site.issues.pop()
    return reply
  })
  const scope = reconcileSyncScope(`${connection.id}:project:10010`)
  saveSyncMetadata(connection.id, 'jira', scope, { lastReconciledAt: ago(25 * HOUR) })
  await sync()
  // The search now gains the new ticket and loses QM-1, so it has two tickets before and after. A
  // comparison with the last run's total would notice nothing.
  site.issues.push(newest!)
  site.issues.shift()
  await sync()
  expect(listTicketsFromDb(connection.id).map(({ key }) => key)).toEqual([made.key, 'QM-2'])
})

test('reads the histories of tickets that came back, although the run that brought them broke off', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2, () => ago(100 * HOUR))
  site.issues[0]!.histories = [moved('1', ago(100 * HOUR))]
  await sync()
  // The ticket was moved before the last run, but no search told of that at the time.
  Object.assign(site.issues[1]!, { updated: ago(50 * HOUR), histories: [moved('2', ago(50 * HOUR))] })
  const scope = reconcileSyncScope(`${connection.id}:project:10010`)
  saveSyncMetadata(connection.id, 'jira', scope, { lastReconciledAt: ago(25 * HOUR) })
  // Fails once, after the sweep has brought back the change but before its history is stored. The
  // next run has to remember that this history is due, and the one after it must ask for none.
  site.on('POST /rest/api/3/changelog/bulkfetch', 403, 1)
  await expect(sync()).rejects.toThrow('Jira request failed with HTTP 403.')
  await sync()
  const withHistory = getDb().prepare('SELECT count(DISTINCT ticket_id) FROM ticket_status_events').pluck()
  expect(withHistory.get()).toBe(2)
  await sync()
  expect(site.asked(/changelog/)).toEqual([])
})

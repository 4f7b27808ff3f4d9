/*
 * Runs whole syncs against a simulated Jira site and checks that status changes in ticket
 * histories become stored events with the right category. The tests also count requests, since a
 * history should not be read again without need, even when a run breaks off, the site refuses bulk
 * reading or the records come from an earlier version. What one run leaves to the next lies in the
 * sync metadata, which some tests read, overwrite or delete between runs.
 */
import { expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import type { SiteHistory } from '../../../test/atlassian/siteData'
import { getDb } from '../../store/database'
import { countCompletedTickets } from '../../store/insights/analyticsRows'
import { listStatusEventsForTicketFromDb } from '../../store/jira/statusEvents'
import { getTicketFromDb } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { changelogSyncScope, type HistoryCursor } from './historyCursor'
import { answerSmallPages, connectMirror } from './testing'

const BULK = 'POST /rest/api/3/changelog/bulkfetch'
/**
 * Fractions of days are fine. Each call reads the clock anew, so two calls with the same number
 * can differ slightly; tests that need equal times keep the result or compare only the date.
 */
const ago = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()

/**
 * `before` puts that many unrelated items ahead of the status change and so moves its index within
 * the history.
 */
const move = (id: string, created: string, before = 0): SiteHistory => ({
  id,
  authorId: '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90',
  created,
  items: [
    ...Array(before).fill({ field: 'summary', from: null, to: null }),
    { field: 'status', from: '10000', to: '10001' },
  ],
})

test('gets new histories for an account west of UTC', async () => {
  const { site, connection, sync } = await connectMirror()
  const issue = site.addIssue({ updated: ago(1), histories: [move('1', ago(1))] })
  const times = () =>
    listStatusEventsForTicketFromDb(`${connection.id}:ticket:${issue.id}`).map(({ createdAt }) => createdAt)
  await sync()
  const moved = ago(0)
  issue.updated = moved
  issue.histories.push(move('2', moved))
  await sync()
  // Each move appears once: the second run adds the new one without repeating the first.
  expect(times()).toEqual([issue.histories[0]?.created, moved])
})

test('reads ticket by ticket for a day where a site has no bulk fetch, and passes over a ticket that is gone', async () => {
  const { site, connection, sync } = await connectMirror()
  const histories = [move('1', ago(2), 2)]
  const { id } = site.addIssue({ updated: ago(1), histories })
  site.addIssue({ updated: ago(1) })
  const events = () => getDb().prepare('SELECT ticket_id, item_index FROM ticket_status_events').raw().all()
  await sync()
  // The index is 0 here, although two summary items precede the status change in the site's data.
  expect(events()).toEqual([[`${connection.id}:ticket:${id}`, 0]])

  site.settings.bulkChangelog = false
  site.on('GET /rest/api/3/issue/QM-2/changelog', 404)
  // Makes both tickets count as updated, so that their histories are due again.
  for (const issue of site.issues) issue.updated = ago(0)
  expect(await sync()).not.toHaveProperty('warnings')
  // Read ticket by ticket, the same change has index 2. Events are replaced by history, so the old
  // row must go and not stay beside the new one.
  expect(events()).toEqual([[`${connection.id}:ticket:${id}`, 2]])
  site.settings.bulkChangelog = true
  await sync()
  // The refusal was recorded a moment ago, so the bulk route is left alone although it works
  // again, and the two tickets take one request each.
  expect(site.asked(BULK)).toEqual([])
  expect(site.asked(/changelog/)).toHaveLength(2)
  // A refusal from a day ago has run out, and a record without `refusedAt` counts as no refusal.
  // Either way one bulk request serves both tickets.
  for (const record of [{ refusedAt: ago(1) }, { bulkUnsupported: true }]) {
    saveSyncMetadata(connection.id, 'jira', 'jira-changelog-support', record)
    await sync()
    expect(site.asked(/changelog/)).toHaveLength(1)
  }
})

test('reads the histories of a large project once, over several runs, wherever one of them ends', async () => {
  const { site, connection, sync } = await connectMirror()
  answerSmallPages(site, 10)
  for (let index = 0; index < 270; index += 1) {
    // The updates lie between 1 and 135.5 days back, inside the 180 days checked at the end.
    const updated = ago(1 + index / 2)
    site.addIssue({ created: ago(200), updated, histories: [move(String(index), updated)] })
  }
  const cursor = () =>
    getSyncMetadata<HistoryCursor>(connection.id, changelogSyncScope(`${connection.id}:project:10010`))
  const read: string[] = []
  let isBroken = true
  site.on(BULK, ({ body }, answer) => {
    // HTTP 403 is not among the answers that lead to reading ticket by ticket, so the whole run
    // fails after 200 ids.
    if (isBroken && read.length === 200) return { status: 403, body: {} }
    read.push(...(body.issueIdsOrKeys as string[]))
    return answer()
  })
  await expect(sync()).rejects.toThrow('Jira request failed with HTTP 403.')
  // A reading that broke off must not record how far back the histories are known.
  expect(cursor()).not.toHaveProperty('historySince')
  isBroken = false
  await sync()
  await sync()
  expect(getDb().prepare('SELECT count(*) FROM ticket_status_events').pluck().get()).toBe(270)
  // The limits in `listTicketsToRead` are inclusive, so a ticket at the edge of an earlier reading
  // may come up again. This leaves room for four repeats on top of the 270.
  expect(read.length).toBeLessThan(275)
  expect(cursor()?.historySince?.slice(0, 10)).toBe(ago(180).slice(0, 10))
})

test('knows what was finished under a workflow that is gone, or in another project', async () => {
  const { site, connection, sync } = await connectMirror()
  const change = (id: string, days: number, from: string, to: string, resolution?: string): SiteHistory => ({
    ...move(id, ago(days)),
    items: [
      ...(resolution ? [{ field: 'resolution', from: null, to: resolution }] : []),
      { field: 'status', from, to, fromText: `Old ${from}`, toText: `Old ${to}` },
    ],
  })
  const add = (histories: SiteHistory[]) =>
    `${connection.id}:ticket:${site.addIssue({ updated: ago(1), created: ago(100), histories }).id}`
  // This ticket leaves status 77 without any resolution being set, so its history alone doesn't
  // show that 77 meant finished.
  site.addIssue({ updated: ago(0), histories: [change('1', 1, '77', '10002')] })
  // Entering 77 set a resolution, which makes that status `done`. The later move to 10002 then
  // goes from done to done.
  const closed = add([change('2', 90, '78', '77', '10000'), change('3', 1, '77', '10002')])
  const reviewed = add([change('4', 50, '10000', '78')])
  await sync()
  const moves = (ticketId: string) =>
    listStatusEventsForTicketFromDb(ticketId).map(event => `${event.toStatus} ${event.toStatusCategory}`)
  expect(moves(closed)).toEqual(['Old 77 done', 'Done done'])
  expect(moves(reviewed)).toEqual(['Old 78 other'])
  // Work was finished 90 days ago, outside the 30 days counted, and yesterday's moves between done
  // statuses are no new completions.
  expect(countCompletedTickets(connection.id, ago(30), ago(0)).size).toBe(0)

  // The project takes in one of the removed statuses again, in another category.
  site.statuses.push({ id: '78', name: 'In Review', category: 'indeterminate' })
  site.projects[0]!.statusIds.push('78')
  await sync()
  expect(moves(reviewed)).toEqual(['In Review in_progress'])
  // A resolution is set on the way into 78, but the category that the project itself gives this
  // status takes precedence.
  site.issues[2]!.histories.push(change('5', 0, '10002', '78', '10000'))
  site.issues[2]!.updated = ago(0)
  await sync()
  expect(moves(reviewed).at(-1)).toBe('In Review in_progress')
})

test('what an earlier version stored becomes right with the next sync, and is read once for it', async () => {
  const { site, connection, sync } = await connectMirror()
  site.sprints.push({ id: 2, name: 'Before', state: 'closed', boardId: 1, endDate: ago(90) })
  const items = [
    { field: 'status', from: '10000', to: '77', toText: 'Closed' },
    { field: 'resolution', from: null, to: '10000' },
  ]
  const histories = [{ ...move('1', ago(100)), items }]
  const issue = site.addIssue({ created: ago(200), updated: ago(100), histories, sprintIds: [1, 2] })
  await sync()
  // At 190 days the ticket is too old to be found by its update time, so it has to come in through
  // the tickets with outdated moves.
  issue.updated = ago(190)
  // Recreates what an earlier version left behind: events with the wrong category, no statuses
  // learned from histories and no former sprints.
  getDb().exec(`
    UPDATE tickets SET updated_at = '${issue.updated}', former_sprints_json = NULL;
    UPDATE ticket_status_events SET to_status_category = 'other';
    DELETE FROM statuses WHERE from_history = 1;
    DELETE FROM sync_metadata WHERE scope = 'whole-histories'`)
  const scope = changelogSyncScope(`${connection.id}:project:10010`)
  saveSyncMetadata(connection.id, 'jira', scope, { lastSyncedAt: ago(1) })
  // Holding the request allows a look at the cursor while the histories are still being read.
  const held = site.hold(BULK)
  const running = sync()
  await held.arrived
  const { historySince } = getSyncMetadata<HistoryCursor>(connection.id, scope) ?? {}
  // The stored record had no `historySince`. It is filled in before the reading ends, 120 days
  // before a last sync that was 1 day ago.
  expect(historySince?.slice(0, 10)).toBe(ago(121).slice(0, 10))
  held.release()
  await running
  const ticketId = `${connection.id}:ticket:${issue.id}`
  expect(listStatusEventsForTicketFromDb(ticketId)).toMatchObject([
    { toStatus: 'Closed', toStatusCategory: 'done' },
  ])
  expect(getTicketFromDb(ticketId)?.formerSprintIds).toEqual([`${connection.id}:sprint:2`])
  await sync()
  expect(site.asked(BULK)).toEqual([])
})

test('reads the histories of a large project once more after an update, not once in each run', async () => {
  const { site, sync } = await connectMirror()
  answerSmallPages(site, 4)
  for (let index = 0; index < 200; index += 1) {
    const updated = ago(1 + index / 4)
    site.addIssue({ created: ago(100), updated, histories: [move(String(index), updated)] })
  }
  for (let run = 0; run < 3; run += 1) await sync()
  // Without this record the histories count as due for one more complete reading.
  getDb().exec(`DELETE FROM sync_metadata WHERE scope = 'whole-histories'`)
  const read: string[] = []
  for (let run = 0; run < 3; run += 1) {
    await sync()
    read.push(...site.asked(BULK).flatMap(({ body }) => body.issueIdsOrKeys as string[]))
  }
  expect(new Set(read).size).toBe(200)
  // All 200 tickets are read within three runs with fewer than ten repeats. Starting over in each
  // run would go far beyond that.
  expect(read.length).toBeLessThan(210)
})

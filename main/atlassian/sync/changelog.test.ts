import { expect, test } from 'vitest'
import type { SiteHistory } from '../../../test/atlassian/siteData'
import { getDb } from '../../store/database'
import { listStatusEventsForTicketFromDb } from '../../store/jira/statusEvents'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { changelogSyncScope } from './changelog'
import { getProjectCursor, projectSyncScope } from './projectCursor'
import { connectMirror } from './testing'

const BULK = 'POST /rest/api/3/changelog/bulkfetch'
const DAY = 86_400_000
const ago = (days: number) => new Date(Date.now() - days * DAY).toISOString()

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
  expect(times()).toEqual([issue.histories[0]?.created, moved])
})

test('reads ticket by ticket for a day where a site has no bulk fetch, and passes over a ticket that is gone', async () => {
  const { site, connection, sync } = await connectMirror()
  const histories = [move('1', ago(2), 2)]
  const { id } = site.addIssue({ updated: ago(1), histories })
  site.addIssue({ updated: ago(1) })
  const events = () => getDb().prepare('SELECT ticket_id, item_index FROM ticket_status_events').raw().all()
  await sync()
  expect(events()).toEqual([[`${connection.id}:ticket:${id}`, 0]])

  site.settings.bulkChangelog = false
  site.on('GET /rest/api/3/issue/QM-2/changelog', 404)
  for (const issue of site.issues) issue.updated = ago(0)
  expect(await sync()).not.toHaveProperty('warnings')
  expect(events()).toEqual([[`${connection.id}:ticket:${id}`, 2]])
  site.settings.bulkChangelog = true
  await sync()
  expect(site.asked(BULK)).toEqual([])
  expect(site.asked(/changelog/)).toHaveLength(2)
  for (const record of [{ refusedAt: ago(1) }, { bulkUnsupported: true }]) {
    saveSyncMetadata(connection.id, 'jira', 'jira-changelog-support', record)
    await sync()
    expect(site.asked(/changelog/)).toHaveLength(1)
  }
})

test('the histories of tickets that a backfill brings are read too', async () => {
  const { site, connection, sync } = await connectMirror()
  const projectId = `${connection.id}:project:10010`
  site.addIssue({ updated: ago(1), histories: [move('1', ago(1))] })
  await sync()
  const { lastSyncedAt } = getProjectCursor(connection.id, projectId)!
  expect(getSyncMetadata(connection.id, changelogSyncScope(projectId))).toMatchObject({ lastSyncedAt })

  const { id } = site.addIssue({ created: ago(40), updated: ago(30), histories: [move('2', ago(30))] })
  const pending = { ...getProjectCursor(connection.id, projectId), backfillBefore: ago(20) }
  saveSyncMetadata(connection.id, 'jira', projectSyncScope(projectId), pending)
  // The run that ends the backfill comes to no histories: they are left to the next.
  site.on(BULK, 403, 1)
  await expect(sync()).rejects.toThrow('Jira request failed with HTTP 403.')
  await sync()
  expect(listStatusEventsForTicketFromDb(`${connection.id}:ticket:${id}`)).toHaveLength(1)
})

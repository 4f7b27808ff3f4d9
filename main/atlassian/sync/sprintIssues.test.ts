/*
 * Checks which sprint each ticket is stored in after syncs against a simulated Jira site, and what
 * the sprint reports make of it. Tests move tickets by changing `sprintIds` on the site and leave
 * the update time as it was, so that the sprint's own pages have to reveal the move. What one sync
 * records about a sprint decides whether the next reads it in full, by ids only or not at all, so
 * the number of syncs matters.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { DAY_MS } from '../../../shared/dayMs'
import type { Sprint } from '../../../shared/jira/jiraProjects'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { buildSprintNarrative } from '../../insights/sprintNarrative'
import { getDb } from '../../store/database'
import { listTicketsMovedOn } from '../../store/insights/sprintTickets'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { getSyncMetadata } from '../../store/sync/syncMetadata'
import { markdownToAdf } from '../richText/markdownToAdf'
import { selectSprintsForIssueSync } from './selectSprintsForIssueSync'
import { sprintIssueSyncScope } from './sprintIssues'
import { connectMirror } from './testing'

const ago = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString()

/** Whether a request is for a sprint's tickets with more than their ids. */
const isFullPage = ({ path, query }: { path: string; query: Record<string, string> }) =>
  path === '/rest/agile/1.0/sprint/1/issue' && query.fields !== 'id'

/** Adds tickets that were last updated long ago, so that only the sprint's own pages tell where they are. */
function addIssues(site: AtlassianSite, count: number, sprintIds = [1]) {
  for (let index = 0; index < count; index += 1)
    site.addIssue({ created: ago(100), updated: ago(90), sprintIds })
}

const inSprints = (connectionId: string) => {
  const names = listTicketsFromDb(connectionId).map(({ key, sprint }) => [key, sprint?.name])
  return Object.fromEntries(names.sort())
}

test('chooses the sprints that matter now', () => {
  // The cast lets a sprint have just the two fields that the choice looks at. With a window of 45
  // days, the one that ended 44 days ago stays and the one of 46 days ago goes.
  const sprint = (state: Sprint['state'], endsAt?: string) => ({ state, endsAt }) as Sprint
  const sprints = [
    sprint('active'),
    sprint('future'),
    sprint('closed', ago(44)),
    sprint('closed', ago(46)),
    sprint('closed'),
  ]
  expect(selectSprintsForIssueSync(sprints)).toEqual(sprints.slice(0, 3))
})

test('follows what moves in and out of a sprint, and reads one that has not changed by its ids', async () => {
  const { site, connection, sync } = await connectMirror()
  addIssues(site, 2)
  addIssues(site, 1, [])
  await sync()
  // One ticket leaves and another comes in, so the sprint still has two: its size alone would not
  // show the change.
  site.issues[0]!.sprintIds = []
  site.issues[2]!.sprintIds = [1]
  await sync()
  expect(inSprints(connection.id)).toEqual({
    'QM-1': undefined,
    'QM-2': 'QM Sprint 1',
    'QM-3': 'QM Sprint 1',
  })
  await sync()
  expect(site.asked(isFullPage)).toEqual([])
})

test('a ticket of which only its sprint tells is here whole', async () => {
  // With a search that forgets every ticket, the sprint is the only way to this one, and its
  // description and story points must come along.
  const { site, connection, sync } = await connectMirror({ settings: { forgets: 1 } })
  site.addIssue({ description: markdownToAdf('Ship *it*'), storyPoints: 3, sprintIds: [1] })
  expect(await sync()).not.toHaveProperty('warnings')
  expect(listTicketsFromDb(connection.id)).toMatchObject([
    { description: { body: 'Ship *it*' }, sprint: { name: 'QM Sprint 1' }, customFields: { storyPoints: 3 } },
  ])
})

test('a reading that fails or is cancelled empties no sprint', async () => {
  const { site, connection, sync, cancel } = await connectMirror()
  addIssues(site, 150)
  await sync()
  const before = inSprints(connection.id)
  const scope = sprintIssueSyncScope(`${connection.id}:sprint:1`)
  const record = getSyncMetadata(connection.id, scope)
  // QM-1 has left, but 149 tickets still need a second page. As long as that page doesn't arrive,
  // nobody can tell who left, so QM-1 keeps its sprint and the sprint's record stays unchanged.
  site.issues[0]!.sprintIds = []

  const isSecond = (request: Parameters<typeof isFullPage>[0]) =>
    isFullPage(request) && request.query.startAt === '100'
  const broken = site.on(isSecond, 400)
  expect((await sync()).warnings).toEqual([
    'QM Sprint 1: sprint issue sync failed: Jira request failed with HTTP 400.',
  ])
  broken()
  const held = site.hold(isSecond)
  const running = sync()
  await held.arrived
  cancel()
  held.release()
  expect(await running).toMatchObject({ cancelled: true })
  expect(inSprints(connection.id)).toEqual(before)
  expect(getSyncMetadata(connection.id, scope)).toEqual(record)
})

test('a sprint beyond the limit loses none of its tickets', async () => {
  const { site, connection, sync } = await connectMirror()
  // The 50 tickets beyond the limit of 1000 don't appear in the sprint's pages. They must not be
  // taken for tickets that left it.
  addIssues(site, 1050)
  await sync()
  const warnings = (await sync()).warnings
  expect(warnings).toContain('QM Sprint 1: sprint issue sync capped at 1000 tasks.')
  expect(Object.values(inSprints(connection.id)).filter(Boolean)).toHaveLength(1050)
})

// Sixty days is beyond the 45 in which ended sprints are chosen, so the sprint has to be read for
// having been open at the last sync.
test.each([6, 60])('a sprint closed %i days late is read once more, and robs no later one', async days => {
  const { site, connection, sync } = await connectMirror()
  site.sprints = [
    { id: 1, name: 'Done', state: 'active', boardId: 1, startDate: ago(days + 14), endDate: ago(days) },
    { id: 2, name: 'Next', state: 'future', boardId: 1 },
  ]
  addIssues(site, 4)
  await sync()
  // The sprint is closed after its end with one ticket finished. Two others go on into the next one, one to the
  // backlog.
  Object.assign(site.sprints[0]!, { state: 'closed' })
  Object.assign(site.sprints[1]!, { state: 'active' })
  // QM-1 is in both sprints and belongs to the later one. QM-4 keeps only the closed sprint, and
  // being unfinished it ends up without any.
  site.issues[0]!.sprintIds = [1, 2]
  site.issues[1]!.sprintIds = [2]
  site.issues[2]!.statusId = '10002'
  // The closed sprint's tickets come last, when the next sprint has its own already.
  site.on(isFullPage, async (_, answer) => {
    await setTimeout(200)
    return answer()
  })
  await sync()
  const expected = { 'QM-1': 'Next', 'QM-2': 'Next', 'QM-3': 'Done', 'QM-4': undefined }
  expect(inSprints(connection.id)).toEqual(expected)
  const movedOn = listTicketsMovedOn(`${connection.id}:sprint:1`).map(({ key, sprint }) => [key, sprint])
  expect(movedOn).toEqual([
    ['QM-1', 'Next'],
    ['QM-4', undefined],
  ])
  // The closed sprint has had its last reading, so no request for its tickets may follow.
  await sync()
  expect(site.asked(/sprint\/1\/issue/)).toEqual([])
  expect(inSprints(connection.id)).toEqual(expected)
})

test('a ticket was done in the sprint in which it was finished, however late its team resolved it', async () => {
  const { site, connection, sync } = await connectMirror()
  // The first of these was planned before the other, and took place after it.
  site.sprints = [
    { id: 1, name: 'Second', state: 'closed', boardId: 1, endDate: ago(60), completeDate: ago(60) },
    { id: 2, name: 'First', state: 'closed', boardId: 1, endDate: ago(74), completeDate: ago(74) },
  ]
  const change = (id: string, days: number, field: string, to: string) => ({
    id,
    authorId: site.account.accountId,
    created: ago(days),
    items: [{ field, from: field === 'status' ? '10001' : null, to }],
  })
  // Finished 62 days ago, the ticket falls before the end of Second (60 days ago) and after that
  // of First (74). The resolution of 53 days ago lies after both, so going by it would credit
  // neither sprint.
  site.addIssue({
    created: ago(90),
    updated: ago(53),
    statusId: '10002',
    sprintIds: [1, 2],
    histories: [change('1', 62, 'status', '10002'), change('2', 53, 'resolution', '10000')],
  })
  const reports = () =>
    site.sprints.map(({ id, name }) => {
      const { completed, carryOver } = buildSprintNarrative(`${connection.id}:sprint:${id}`).sections.metrics
      return [name, completed, carryOver]
    })
  const expected = [
    ['Second', 1, 0],
    ['First', 0, 1],
  ]
  await sync()
  expect(reports()).toEqual(expected)

  // An earlier version went by the resolution alone.
  getDb().exec(`
    UPDATE tickets SET sprint_id = NULL,
      former_sprints_json = '["${connection.id}:sprint:1", "${connection.id}:sprint:2"]';
    DELETE FROM sync_metadata WHERE scope = 'finish-times'`)
  // Makes sure that the altered rows really spoil the reports, or the repair checked next would
  // prove nothing.
  expect(reports()).not.toEqual(expected)
  await sync()
  expect(reports()).toEqual(expected)
  // The finish time has to come from the status changes already stored, without asking Jira for
  // histories or tickets again.
  expect(site.asked(/changelog/)).toEqual([])
  expect(await sync()).toMatchObject({ ticketsSynced: 0 })
})

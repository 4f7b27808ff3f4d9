/*
 * Runs whole syncs against a simulated Jira site and checks which boards, board tickets, columns
 * and sprints are stored afterwards. A typical test syncs once, then changes the site's data or
 * makes a route fail and syncs again, so that the second result shows what is kept and what is
 * replaced. The helpers read the boards back through the selected projects of the active
 * workspace.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { SiteBoard, SiteIssue } from '../../../test/atlassian/siteData'
import { listSprintsFromDb, upsertSprints } from '../../store/jira/sprints'
import { createCachedTicket } from '../tickets/createCachedTicket'
import { mapSelectedProjectBoardMetadata } from './boardRecords'
import { connectMirror } from './testing'

// Two tests set the date; without this, later ones would go on with a shifted clock.
afterEach(() => void vi.useRealTimers())

const BOARD_ISSUES = 'GET /rest/agile/1.0/board/1/issue'

const storedBoards = () => mapSelectedProjectBoardMetadata((_, metadata) => metadata?.boards ?? [])
/**
 * An undefined count means that a board has no list at all, 0 that its list is empty.
 */
const counts = () => storedBoards().map(({ name, issueIds }) => [name, issueIds?.length])

async function connectBoards(...boards: Partial<SiteBoard>[]) {
  const mirror = await connectMirror()
  const [usual] = mirror.site.boards
  // Ids follow the position, so the first board is the one that `BOARD_ISSUES` asks for, unless an
  // override sets another id.
  mirror.site.boards = boards.map((board, index) => ({ ...usual!, id: index + 1, ...board }))
  return mirror
}

test("keeps the boards in Jira's order, with their tickets up to a limit", async () => {
  const { site, sync } = await connectBoards({ name: 'Large' }, { name: 'Small' })
  // 150 tickets fill exactly the three pages of 50 that one run reads for a board.
  for (let count = 0; count < 150; count += 1) site.addIssue()
  site.on('GET /rest/agile/1.0/board/2/issue', (_, answer) => ({
    ...answer(),
    body: { issues: [], total: 0 },
  }))
  // While the first board waits for its answer, the second can finish before it. The stored order
  // must not depend on that.
  const held = site.hold(BOARD_ISSUES)
  const running = sync()
  await held.arrived
  held.release()
  expect((await running).warnings).toBeUndefined()
  expect(counts()).toEqual([
    ['Large', 150],
    ['Small', 0],
  ])
  const isCapped = () => storedBoards()[0]?.issueIdsCapped
  expect(isCapped()).toBe(false)

  // With 151 tickets the third page still names a next one, so the count stays at 150 and the flag
  // turns true.
  site.addIssue()
  expect((await sync()).warnings).toBeUndefined()
  expect(counts()[0]).toEqual(['Large', 150])
  expect(isCapped()).toBe(true)
})

test('a board that is not read to its end keeps the tickets it had', async () => {
  const { site, sync, cancel } = await connectBoards({ name: 'Work' })
  for (let count = 0; count < 60; count += 1) site.addIssue()
  await sync()
  for (let count = 0; count < 60; count += 1) site.addIssue()
  // Without its leading `GET `, the constant is the bare path. The second page starts at 50, so
  // the first has already been read when the failure comes, and its 50 ids must not replace the 60
  // stored.
  const isSecondPage = ({ path, query }: { path: string; query: Record<string, string> }) =>
    path === BOARD_ISSUES.slice(4) && query.startAt === '50'
  const broken = site.on(isSecondPage, 400)
  expect((await sync()).warnings).toEqual([
    'Work: board issue sync failed: Jira request failed with HTTP 400.',
  ])
  expect(counts()).toEqual([['Work', 60]])
  // Takes the failing answer away, so that the next run ends by being cancelled and not by an
  // error.
  broken()

  const held = site.hold(isSecondPage)
  const running = sync()
  await held.arrived
  cancel()
  held.release()
  await running
  expect(counts()).toEqual([['Work', 60]])
})

test('a ticket made here stands on the board before the next sync reads it', async () => {
  const { site, sync } = await connectBoards({ name: 'Work' }, { name: 'Whole project' })
  // The empty list has to stay empty when a ticket is created: with one id in it, the board would
  // seem to show that ticket alone.
  site.on('GET /rest/agile/1.0/board/2/issue', { body: { issues: [], total: 0 } })
  site.addIssue()
  await sync()
  await createCachedTicket({ projectKey: 'QM', issueTypeId: '10101', title: 'Ship it', description: '' })
  expect(counts()).toEqual([
    ['Work', 2],
    ['Whole project', 0],
  ])
  // Jira's list of a board's tickets may know of the new one only later.
  const [{ id }, created] = site.issues as [SiteIssue, SiteIssue]
  // The answer names only the older ticket. The new one stays because it was created within the
  // search lag.
  site.on(BOARD_ISSUES, { body: { issues: [{ id }], total: 1 } })
  await sync()
  expect(counts()[0]).toEqual(['Work', 2])
  // Ten minutes after its creation the ticket is no longer new, so its absence from Jira's list
  // now counts. Only `Date` is faked, which leaves real timers running for the requests.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(created.created) + 600_000 })
  await sync()
  expect(counts()[0]).toEqual(['Work', 1])
})

test('reads the columns once a day, however often it runs', async () => {
  const { site, sync } = await connectBoards({ name: 'Work' })
  const columns = () => storedBoards()[0]?.columns?.map(({ name }) => name)
  site.addIssue()
  const start = Date.now()
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  await sync()
  site.boards[0]!.columns = [{ name: 'Everything', statusIds: [] }]
  // At 8, 16 and 23 hours the columns are less than a day old. Each of these runs saves the boards
  // again, but must carry `configuredAt` over: an age counted from the last sync would never reach
  // a day.
  for (const hours of [8, 16, 23]) {
    vi.setSystemTime(start + hours * 3_600_000)
    await sync()
  }
  expect(columns()).toHaveLength(3)
  vi.setSystemTime(start + 25 * 3_600_000)
  // Reading the tickets fails in the same run that reads the columns anew, so the count below
  // shows that the new configuration took over the old ticket ids.
  site.on(BOARD_ISSUES, 400)
  await sync()
  expect(columns()).toEqual(['Everything'])
  expect(counts()).toEqual([['Work', 1]])
})

test('finds the sprints of every kind of board that has them', async () => {
  const { connection, sync } = await connectBoards(
    { name: 'Team', type: 'simple' },
    { name: 'No sprints', type: 'simple', sprintsOff: true },
    { name: 'Flow', type: 'kanban' },
  )
  const first = await sync()
  // Only `Team` contributes a sprint. The second board's missing sprints are no failure, and a
  // kanban board isn't asked for any.
  expect([first.sprintsSynced, first.warnings]).toEqual([1, undefined])

  const projectId = `${connection.id}:project:10010`
  const source = { providerId: 'jira', externalId: '9', url: '' }
  // No board lists this sprint. Its removal also shows that all three boards counted as read,
  // since a single failed list prevents deletion.
  upsertSprints(connection.id, [{ id: 'gone', source, projectId, name: 'Gone', state: 'closed' }])
  expect((await sync()).warnings).toEqual(['QM: removed 1 cached sprints no longer owned by this space.'])
})

test('a project whose boards or statuses fail does not stop the others', async () => {
  const { site, sync } = await connectMirror()
  site.projects.push({ ...site.projects[0]!, id: '1', key: 'OPS', name: 'Operations' })
  site.boards.push({
    ...site.boards[0]!,
    id: 2,
    name: 'Both',
    projectKeys: ['QM', 'OPS'],
    locationKey: 'OPS',
  })
  site.addIssue({ projectKey: 'OPS' })
  site.on(({ path, query }) => path === '/rest/agile/1.0/board' && query.projectKeyOrId === 'QM', 400)
  site.on('GET /rest/api/3/project/QM/statuses', 400)
  const result = await sync()
  expect(result.warnings).toEqual([
    'QM: board/sprint sync failed: Jira request failed with HTTP 400.',
    'QM: status sync failed: Jira request failed with HTTP 400.',
  ])
  expect(result).toMatchObject({ statusesSynced: 3, ticketsSynced: 1 })
  // The board is listed for both projects. It gets stored through `OPS`, although the listing for
  // `QM` failed.
  expect(counts()).toEqual([['Both', 1]])
})

test('a board that Jira lists but will not show costs the others nothing', async () => {
  const { site, connection, sync } = await connectBoards(
    { name: 'Private' },
    { name: 'Work' },
    { name: 'Late' },
  )
  site.sprints = [2, 3].map(id => ({ id, name: `Sprint ${id}`, state: 'active', boardId: id }))
  site.on(/board\/1\/configuration/, 403)
  const refused = 'Jira request failed with HTTP 403.'
  expect((await sync()).warnings).toEqual([`Private: board sync failed: ${refused}`])
  // On a first sync there is no earlier copy to fall back on, so the refused board is left out.
  expect(storedBoards().map(({ name }) => name)).toEqual(['Work', 'Late'])

  site.on('GET /rest/agile/1.0/board/3/sprint', 400)
  site.sprints[0]!.name = 'Renamed'
  // `Private` was never stored, so its configuration is asked for again and its warning comes
  // first.
  expect((await sync()).warnings?.[1]).toBe('Late: sprint sync failed: Jira request failed with HTTP 400.')
  // The rename is saved although another board failed, and `Sprint 3` stays because nothing is
  // deleted while a list is unknown.
  expect(listSprintsFromDb(connection.id).map(({ name }) => name)).toEqual(['Renamed', 'Sprint 3'])
})

test('a site that no longer has Jira Software keeps its boards and sprints, without a warning', async () => {
  const { site, connection, sync } = await connectBoards({ name: 'Work' })
  site.addIssue()
  await sync()
  site.settings.jiraSoftware = false
  // This ticket would raise the count to 2 if the board were still being read.
  site.addIssue()
  expect((await sync()).warnings).toBeUndefined()
  expect(counts()).toEqual([['Work', 1]])
  expect(listSprintsFromDb(connection.id)).toHaveLength(1)
})

test('a board that lies in no project stays with the one that has it', async () => {
  const { site, connection, sync } = await connectBoards({ projectKeys: ['QM', 'APP'], locationKey: 'none' })
  await sync()
  site.projects.push({ ...site.projects[0]!, id: '1', key: 'APP' })
  // The new project is named first, and a board new to both would go to the first one listed. The
  // stored record of project 10010 has to outweigh that.
  await sync({ projectIds: ['1', '10010'].map(id => `${connection.id}:project:${id}`) })
  const projectId = `${connection.id}:project:10010`
  expect([...storedBoards(), ...listSprintsFromDb()]).toMatchObject([{ projectId }, { projectId }])
})

/*
 * Runs whole Jira syncs against a simulated site and compares the returned result, the reported
 * progress, the requests made and the rows in the database. Each test gets its own site and
 * connection from connectMirror, shapes the site by adding issues or projects and by overriding or
 * holding single endpoints, then calls sync once or several times. The later calls matter most, as
 * much of what is tested is what one run leaves for the next. Holding a request lets a test cancel
 * a run or replace its connection at a known point.
 */
import { expect, test } from 'vitest'
import { storeSecret } from '../../store/connections/connectionSecrets'
import {
  getConnectionFromDb,
  removeConnectionFromDb,
  upsertConnectionToDb,
} from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { listCommitsForTicketFromDb } from '../../store/gitlab/commitTicketLinks'
import { upsertGitCommits } from '../../store/gitlab/gitCommits'
import { listMergeRequestsForTicketFromDb, upsertGitLabMergeRequests } from '../../store/gitlab/mergeRequests'
import { listProjectsFromDb, setSelectedProjectsInDb } from '../../store/jira/jiraProjects'
import { listSprintsFromDb } from '../../store/jira/sprints'
import { listStatusEventsForTicketFromDb } from '../../store/jira/statusEvents'
import { listTicketsFromDb } from '../../store/jira/tickets'
import { getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { sampleCommit } from '../../store/testing/sampleCommit'
import { sampleMergeRequest } from '../../store/testing/sampleMergeRequest'
import { connectMirror } from './testing'

const SEARCH = 'POST /rest/api/3/search/jql'
const PROJECTS = 'GET /rest/api/3/project/search'
const NOON = '2026-03-01T12:00:00.000Z'

const project = (number: number) => ({ id: String(number), key: `P${number}`, name: `Project ${number}` })

function addProjects(site: Awaited<ReturnType<typeof connectMirror>>['site'], ...numbers: number[]) {
  // The copy of the first project supplies all other fields; only id, key and name differ, so
  // number 1 becomes P1 beside the existing QM.
  for (const number of numbers) site.projects.push({ ...site.projects[0]!, ...project(number) })
}

test('mirrors a site, tells how far it is, and asks for little the next time', async () => {
  const { site, connection, progress, sync } = await connectMirror()
  const item = { field: 'status', from: '10000', to: '10001' }
  const histories = [{ id: '70', authorId: site.account.accountId, created: NOON, items: [item] }]
  const { id } = site.addIssue({
    created: NOON,
    updated: new Date().toISOString(),
    sprintIds: [1],
    histories,
  })
  site.addIssue({ created: NOON, updated: NOON })

  const result = await sync({ includeComments: true })
  // ticketsSynced counts readings, not distinct tickets: the project's search page brings QM-1 and
  // QM-2, and the sprint page brings QM-1 again, which makes 3. The progress total below is still
  // 2.
  expect(result).toMatchObject({
    projectsSynced: 1,
    selectedProjects: [{ key: 'QM', selected: true }],
    statusesSynced: 3,
    sprintsSynced: 1,
    ticketsSynced: 3,
    pagesSynced: 3,
    cancelled: false,
  })
  expect(result).not.toHaveProperty('warnings')
  expect(getConnectionFromDb(connection.id)).toEqual(result.connection)
  expect(getSyncMetadata(connection.id, 'initial-ticket-sync')).toEqual({
    selectedProjectKeys: ['QM'],
    pageSize: 100,
    maxPagesPerProject: 5,
    pagesSynced: 3,
    ticketsSynced: 3,
    cancelled: false,
    syncedAt: result.connection.lastSyncedAt,
  })
  expect(listTicketsFromDb(connection.id)).toMatchObject([
    {
      key: 'QM-1',
      status: { name: 'To Do' },
      sprint: { name: 'QM Sprint 1' },
      reporter: { displayName: 'Robin Ferrer' },
    },
    { key: 'QM-2' },
  ])
  // The category is looked up by status id while the histories are parsed, so the project's
  // statuses have to be stored before its histories are read. The progress messages below show
  // that order.
  expect(listStatusEventsForTicketFromDb(`${connection.id}:ticket:${id}`)).toEqual([
    {
      fromStatus: 'To Do',
      toStatus: 'In Progress',
      toStatusCategory: 'in_progress',
      actor: 'Robin Ferrer',
      createdAt: NOON,
    },
  ])
  // The percentage may fall: the first message comes before countTickets sets the number of setup
  // steps, here 3 × 1 + 3 = 6, and the second comes after it.
  expect(progress.map(({ percent, message }) => `${percent} ${message}`)).toEqual([
    '11 Refreshing Jira projects',
    '4 Loaded 1 projects · syncing 1 · ~2 tasks',
    '6 Syncing boards and sprints for QM',
    '8 Syncing statuses for QM',
    '8 Syncing QM board board issues',
    '8 Syncing QM page 1',
    '8 Syncing status history for QM',
    '90 Syncing QM Sprint 1 sprint issues',
    '8 Syncing comments for QM-1',
    '8 Syncing comments for QM-2',
    '8 Synced 0 comments',
    '100 Synced 3 Jira tasks',
  ])
  // Index 7 is the sprint message. The sprint sync passes only a projectId with it, so the key,
  // the position and the totals have to be filled in on the way to the listener.
  expect(progress[7]).toMatchObject({ projectKey: 'QM', projectIndex: 1, projectTotal: 1, ticketsTotal: 2 })

  // QM-1 was updated just now and is read again, while QM-2 dates from NOON and is not. The sprint
  // still has the same tickets, so its issue page is skipped and adds nothing to the count.
  expect(await sync({ includeComments: true })).toMatchObject({ ticketsSynced: 1 })
  expect(site.requests.length).toBeLessThan(12)
})

test('a project that Jira hides for an hour comes back alone', async () => {
  const { site, connection, sync } = await connectMirror()
  addProjects(site, 1)
  await sync()
  setSelectedProjectsInDb(connection.id, [`${connection.id}:project:1`])
  // Takes P1 away, the project added last and the only one selected. The next run must work on
  // nothing rather than fall back to QM, and must keep the selection for when P1 returns.
  const hidden = site.projects.pop()!
  expect((await sync()).selectedProjects).toEqual([])
  site.projects.push(hidden)
  expect((await sync()).selectedProjects).toMatchObject([{ key: 'P1' }])
})

test('a project that is closed to an administrator keeps no other from its tickets', async () => {
  const { site, connection, sync } = await connectMirror()
  addProjects(site, 1)
  site.projects[1]!.closed = true
  site.addIssue()
  expect(await sync()).toMatchObject({ projectsSynced: 1, ticketsSynced: 1 })

  // The project is closed to the account after it was listed, so that its tickets can't be counted.
  site.on('POST /rest/api/3/search/approximate-count', 400)
  site.addIssue()
  // countTickets swallows the 400 after checking whether the run has to stop, so no warning arises
  // and the second issue is still fetched.
  expect(await sync()).not.toHaveProperty('warnings')
  expect(listTicketsFromDb(connection.id)).toHaveLength(2)
})

test('works on the projects asked for, and leaves the selection as it is', async () => {
  const { site, connection, sync } = await connectMirror()
  addProjects(site, 1, 2)
  const idOf = (number: number) => `${connection.id}:project:${number}`
  const selected = () => listProjectsFromDb(connection.id).filter(project => project.selected)

  // The ids are passed as 2, 1 but come back as P1, P2: the order of the request doesn't decide
  // the order of work. All three projects stay selected afterwards.
  const some = await sync({ projectIds: [idOf(2), idOf(1)] })
  expect(some.selectedProjects.map(({ key }) => key)).toEqual(['P1', 'P2'])
  expect(selected()).toHaveLength(3)
  // No project 3 was ever added. An unknown id makes the whole call fail instead of being left
  // out.
  await expect(sync({ projectIds: [idOf(3)] })).rejects.toThrow(
    'The selected Jira space is not available. Refresh projects and try again.',
  )
})

test('takes projects for deleted only on the word of someone who is signed in', async () => {
  const { site, connection, progress, sync } = await connectMirror()
  site.addIssue()
  await sync()
  const { lastSyncedAt } = getConnectionFromDb(connection.id)!
  site.on(PROJECTS, { body: { values: [], isLast: true } })
  // An empty project list alone is not enough to delete anything. While the account check answers
  // 401, the run fails and the cached ticket stays.
  const signedIn = site.on('GET /rest/api/3/myself', 401)
  await expect(sync()).rejects.toThrow('Jira rejected the saved credentials. Reconnect Jira and try again.')
  expect(listTicketsFromDb(connection.id)).toHaveLength(1)

  // Calling what site.on returned takes the 401 away again; the empty project list remains in
  // force.
  signedIn()
  const result = await sync()
  // With no project left to work on, syncJira returns before it finalizes. That is why
  // lastSyncedAt keeps its earlier value, cancelled is absent, and no completion message follows
  // the first progress report.
  expect(result).toMatchObject({
    projectsSynced: 0,
    selectedProjects: [],
    connection: { lastSyncedAt },
    warnings: ['Marked 1 cached Jira projects deleted because Jira no longer returned them.'],
  })
  expect(result).not.toHaveProperty('cancelled')
  expect(listTicketsFromDb(connection.id)).toEqual([])
  expect(progress.map(({ message }) => message)).toEqual(['Refreshing Jira projects'])
})

// The endpoints stand in the order a run reaches them. Only a stop while projects are being listed
// leaves the connection unstamped, since syncJira then returns early. The single issue counts once
// after the search and a second time after the sprint page, hence 0, 1 and 2.
test.each([
  { during: PROJECTS, tickets: 0, isStamped: false },
  { during: 'POST /rest/api/3/search/approximate-count', tickets: 0, isStamped: true },
  { during: 'GET /rest/agile/1.0/board', tickets: 0, isStamped: true },
  { during: 'GET /rest/api/3/project/QM/statuses', tickets: 0, isStamped: true },
  { during: 'GET /rest/agile/1.0/board/1/issue', tickets: 0, isStamped: true },
  { during: SEARCH, tickets: 0, isStamped: true },
  { during: 'POST /rest/api/3/changelog/bulkfetch', tickets: 1, isStamped: true },
  { during: 'GET /rest/agile/1.0/sprint/1/issue', tickets: 1, isStamped: true },
  { during: 'GET /rest/api/3/issue/QM-1/comment', tickets: 2, isStamped: true },
])('a run cancelled during $during has no warnings', async ({ during, tickets, isStamped }) => {
  const { site, connection, progress, sync, cancel } = await connectMirror()
  site.addIssue({ sprintIds: [1] })
  const held = site.hold(during)
  const running = sync({ includeComments: true, includeConfluence: true })
  await held.arrived
  cancel()
  // The result is awaited before the held request is released, so the run has to end without its
  // answer. With the two lines swapped, a run that waits for the answer would pass as well.
  const result = await running
  held.release()
  expect(result).toMatchObject({ cancelled: true, ticketsSynced: tickets, projectsSynced: isStamped ? 1 : 0 })
  expect(result).not.toHaveProperty('warnings')
  expect(!!getConnectionFromDb(connection.id)?.lastSyncedAt).toBe(isStamped)
  expect(progress.at(-1)).toMatchObject({
    phase: 'cancelled',
    message: `Cancelled after ${tickets} Jira tasks`,
  })
  // Confluence was asked for, yet a cancelled run must not send it a single request.
  expect(site.asked(/wiki/)).toEqual([])
})

test('leaves no trace of a connection that was replaced meanwhile', async () => {
  const { site, connection, workspaceId, sync } = await connectMirror()
  site.addIssue()
  const held = site.hold(SEARCH)
  const running = sync()
  // Waiting for the search to arrive puts the replacement in the middle of the run, when projects
  // have already been stored under the old id.
  await held.arrived
  const replacement = { ...connection, id: 'new', quartzmillWorkspaceId: workspaceId }
  removeConnectionFromDb(connection.id)
  upsertConnectionToDb(replacement)
  // Counted before the release, so that any request the run sends after its connection is gone
  // shows up as a difference.
  const asked = site.requests.length
  held.release()
  expect(await running).toMatchObject({ cancelled: true })
  expect(site.requests).toHaveLength(asked)
  expect(getConnectionFromDb('new')).toEqual(replacement)
  // A table name can't be bound as a parameter, so it is put into the text from this fixed list.
  // pluck makes get return the bare count instead of a row.
  const left = ['tickets', 'users', 'projects', 'sync_metadata'].map(table =>
    getDb().prepare(`SELECT count(*) FROM ${table} WHERE connection_id = ?`).pluck().get(connection.id),
  )
  expect(left).toEqual([0, 0, 0, 0])
})

test('goes on with what changes of its connection during the run, and leaves it so', async () => {
  const { site, connection, sync } = await connectMirror()
  // At 100 issues a page, 150 need a second search request, which is sent after the token has
  // changed.
  for (let count = 0; count < 150; count += 1) site.addIssue()
  site.on(
    SEARCH,
    (_, answer) => {
      // The first page is answered while the old token still holds. After that both the site and
      // the stored secret change, so the next page succeeds only if the run reads the secret
      // afresh.
      const reply = answer()
      site.account.apiToken = 'renewed'
      storeSecret(connection.id, 'apiToken', 'renewed')
      upsertConnectionToDb({ ...connection, displayName: 'Renamed' })
      return reply
    },
    1,
  )
  const { lastSyncedAt } = (await sync()).connection
  expect(listTicketsFromDb(connection.id)).toHaveLength(150)
  // The stamp at the end has to go onto the connection as it is stored now. Writing back the
  // summary read at the start would undo the new name.
  expect(getConnectionFromDb(connection.id)).toEqual({ ...connection, displayName: 'Renamed', lastSyncedAt })
})

test('a failure that ends the run ends it for every project', async () => {
  const { site, connection, sync } = await connectMirror()
  addProjects(site, 1)
  site.addIssue()
  // P1 has three pages of 100 against a single one for QM, so there is other work that the failure
  // has to end too.
  for (let count = 0; count < 300; count += 1) site.addIssue({ projectKey: 'P1' })
  site.on('POST /rest/api/3/changelog/bulkfetch', 403)
  await expect(sync()).rejects.toThrow('Jira request failed with HTTP 403.')
  expect(getConnectionFromDb(connection.id)?.lastSyncedAt).toBeUndefined()
  // Each request has a status by the time sync rejects, so none is still under way.
  expect(site.requests.filter(({ status }) => status === undefined)).toEqual([])
})

test('links commits and merge requests that were here before the tickets they mention', async () => {
  const { site, connection, workspaceId, sync } = await connectMirror()
  const { id } = site.addIssue()
  const gitlab = { ...connection, id: 'g', quartzmillWorkspaceId: workspaceId, providerId: 'gitlab' }
  // While the GitLab connection has the status 'error', its commits and merge requests are not
  // linked. Once it is stored without that status, the next run links them, although the ticket
  // was already there.
  upsertConnectionToDb({ ...gitlab, status: 'error' })
  const newer = (_: unknown, number: number) => sampleCommit(10_000 + number, { committedAt: NOON })
  // The commit that mentions QM-1 lies among 5,000 others and must still be found. UTF-8 has the
  // shape of a ticket key but belongs to no project here.
  upsertGitCommits('g', [
    sampleCommit(1, { message: 'For QM-1 and UTF-8' }),
    ...Array.from({ length: 5000 }, newer),
  ])
  upsertGitLabMergeRequests('g', [sampleMergeRequest(1, { sourceBranch: 'qm-1-login' })])
  const linked = () => {
    const ticketId = `${connection.id}:ticket:${id}`
    return [...listCommitsForTicketFromDb(ticketId), ...listMergeRequestsForTicketFromDb(ticketId)]
  }
  await sync()
  expect(linked()).toEqual([])
  upsertConnectionToDb(gitlab)
  await sync()
  // The branch qm-1-login counts as a mention of QM-1, so letter case makes no difference.
  expect(linked()).toMatchObject([{ title: 'Commit 1' }, { title: 'Change 1' }])

  const committedAt = new Date().toISOString()
  // QM-2 doesn't exist yet. A run in between already handles this commit for QM-1, and the commit
  // must still be linked to QM-2 once that ticket arrives.
  upsertGitCommits('g', [sampleCommit(2, { message: 'QM-2 after QM-1', committedAt })])
  await sync()
  const later = site.addIssue()
  await sync()
  expect(listCommitsForTicketFromDb(`${connection.id}:ticket:${later.id}`)).toHaveLength(1)
})

test('reads texts of an earlier format again, and says so', async () => {
  const { site, connection, sync } = await connectMirror()
  site.addIssue({ updated: NOON })
  await sync()
  // The ticket is unchanged since NOON, so an ordinary second run would have no reason to read it.
  // The older version number is what brings it back, and ticketsSynced is 1.
  saveSyncMetadata(connection.id, 'jira', 'text-format-version', { version: 1 })
  const again = await sync()
  expect(again.ticketsSynced).toBe(1)
  expect(again.warnings).toEqual([
    'Cached text predates the current ingest format — re-downloading ticket text, comments, and doc bodies.',
  ])
})

test('refreshes Confluence at the end, whose failure is not that of the run', async () => {
  const { site, progress, sync } = await connectMirror()
  const authorId = site.account.accountId
  site.pages.push({
    id: '1',
    spaceId: '65537',
    title: 'A',
    status: 'current',
    authorId,
    created: NOON,
    version: { number: 1, created: NOON, authorId },
    body: '',
  })
  expect((await sync({ includeConfluence: true })).confluence?.docs).toHaveLength(1)
  expect(progress.at(-2)).toMatchObject({ phase: 'confluence', percent: 96 })
  expect(progress.at(-1)?.message).toBe('Synced 0 Jira tasks and 1 Confluence pages')

  // From here on Confluence requests fail. The error is returned in confluenceError instead of
  // being thrown, the phase is still 'complete', and the sprint mirrored from Jira remains.
  site.on(/wiki/, 400)
  const failed = await sync({ includeConfluence: true })
  expect(failed.confluenceError).toContain('HTTP 400')
  expect(progress.at(-1)).toMatchObject({
    phase: 'complete',
    message: 'Synced 0 Jira tasks, but Confluence refresh failed',
  })
  expect(listSprintsFromDb()).toHaveLength(1)
})

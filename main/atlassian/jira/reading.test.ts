/*
 * Runs the functions that read from Jira against a simulated site. `connectTestSite` gives each
 * test the `site`, whose records and answers the test changes, and `jira`, the connection that is
 * handed to the reading functions. `site.on` replaces the answer to a request, while `site.asked`
 * and `site.requests` show what was sent, so that the tests can check queries and the number of
 * calls as well as results.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { boardSchema, projectSchema, sprintSchema } from '../../../shared/jira/jiraProjects'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { openTestStore } from '../../store/testing/openTestStore'
import { connectTestSite } from '../testing'
import { ensureJiraAccountTimeZone } from './account'
import { getJiraBoardConfiguration, listJiraBoards, listJiraSprintsForBoard } from './boards'
import { listJiraComments } from './comments'
import { getJiraEditMetadata } from './editMetadata'
import { listJiraBulkChangelogPage, listJiraIssueChangelogPage } from './histories'
import { listJiraProjects, listJiraStatuses } from './projects'
import { countJiraIssuesForProject, getJiraTicket, listJiraIssueKeyPage, listJiraTicketPage } from './tickets'
import { usersFromChangelogHistories } from './usersOf'

// Runs after a failed test too, so that the faked date of one test can't reach the next.
afterEach(() => void vi.useRealTimers())

const NOON = '2026-03-01T12:00:00.000Z'

/**
 * Adds an issue whose comments have their place in `times` as id, and the same time for creation
 * and update.
 */
function addComments(site: AtlassianSite, times: string[]) {
  const body = { type: 'doc', version: 1, content: [] }
  const comments = times.map((created, place) => {
    return { id: String(place), authorId: site.account.accountId, body, created, updated: created }
  })
  return site.addIssue({ comments })
}

test('gives every time in UTC, although Jira writes those of the account', async () => {
  const { site, jira } = await connectTestSite()
  const item = { field: 'status', from: '10000', to: '10001' }
  const histories = [{ id: '70', authorId: site.account.accountId, created: NOON, items: [item] }]
  const { key, id } = addComments(site, [NOON])
  // Overwrites the times of the issue that `addComments` has just added, and gives it a history.
  Object.assign(site.issues[0]!, { created: NOON, updated: NOON, histories })
  Object.assign(site.sprints[0]!, { startDate: NOON, endDate: NOON })

  const ticket = await getJiraTicket(jira, key)
  expect([ticket.createdAt, ticket.updatedAt]).toEqual([NOON, NOON])
  const { comments } = await listJiraComments(jira, ticket)
  const [comment] = comments
  expect([comment?.createdAt, comment?.updatedAt]).toEqual([NOON, NOON])
  const single = await listJiraIssueChangelogPage(jira, key)
  expect(single).toMatchObject({ histories: [{ id: '70', created: NOON, items: [item] }] })
  const bulk = await listJiraBulkChangelogPage(jira, [key])
  expect(bulk.issues).toMatchObject([
    { issueId: id, histories: [{ id: '70', created: NOON, items: [item] }] },
  ])
  // The bulk answer can also give a time as a number of seconds since 1970, which must come out as
  // the same text in UTC.
  const inSeconds = { id: '70', created: Date.parse(NOON) / 1000 }
  site.on(/changelog.bulkfetch/, {
    body: { issueChangeLogs: [{ issueId: id, changeHistories: [inSeconds] }] },
  })
  expect((await listJiraBulkChangelogPage(jira, [key])).issues[0]?.histories[0]?.created).toBe(NOON)
  expect(usersFromChangelogHistories('c', single.histories)).toMatchObject([{ displayName: 'Robin Ferrer' }])

  site.projects[0]!.typeKey = 'service_desk'
  const [project] = await listJiraProjects(jira)
  expect(project).toMatchObject({ key: 'QM', projectTypeKey: 'service_desk' })
  const [board] = await listJiraBoards(jira, project!)
  const [sprint] = await listJiraSprintsForBoard(jira, project!, board!)
  expect(sprintSchema.parse(sprint)).toMatchObject({ state: 'active', startsAt: NOON, endsAt: NOON })
})

// The account's clocks are five hours behind UTC here, so 04:20 on March 1 is written as 23:20 on
// February 28.
test('bounds a search by the clocks of the account', async () => {
  const { site, jira } = await connectTestSite()
  // The quotation mark in this key must arrive escaped in the query, or it would end the string
  // early.
  site.projects.push({ ...site.projects[0]!, id: '7', key: 'A"B' })
  for (const minute of [10, 20, 30, 40]) site.addIssue({ updated: `2026-03-01T04:${minute}:30.000Z` })
  await ensureJiraAccountTimeZone(jira)
  // The bounds are cut to the minute. 04:20:59 becomes 04:20, so QM-2, updated at 04:20:30, is
  // still found. The upper bound is exclusive and leaves out QM-4, updated at 04:40:30.
  const query = { updatedSince: '2026-03-01T04:20:59.000Z', updatedBefore: '2026-03-01T04:40:00.000Z' }
  const first = await listJiraTicketPage(jira, ['QM', 'A"B'], { ...query, maxResults: 1 })
  const { nextPageToken } = first
  // The token continues the search after the first page, which held one ticket. The bounds are
  // passed again with it.
  const second = await listJiraTicketPage(jira, ['QM', 'A"B'], { ...query, nextPageToken })
  expect([...first.tickets, ...second.tickets].map(ticket => ticket.key)).toEqual(['QM-3', 'QM-2'])
  expect(second.nextPageToken).toBeUndefined()
  expect(site.asked('POST /rest/api/3/search/jql')[0]?.body.jql).toBe(
    String.raw`project in ("QM", "A\"B") AND updated >= "2026-02-28 23:20" AND updated < "2026-02-28 23:40" ORDER BY updated DESC`,
  )
})

test('follows the account to another time zone', async () => {
  const { site, jira } = await connectTestSite()
  // Only the date is faked. Real timers keep running, so requests that wait on them can still
  // finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  const zoneAfter = (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    return ensureJiraAccountTimeZone(jira)
  }
  const home = await zoneAfter(0)
  site.account.timeZone = 'Pacific/Honolulu'
  // The awaits run in order and the minutes add up: after nine the known zone still holds, and
  // after ten it is asked for again.
  expect([await zoneAfter(9), await zoneAfter(1)]).toEqual([home, 'Pacific/Honolulu'])
  site.on('GET /rest/api/3/myself', 400)
  // When the lookup fails, the last known zone stays in use.
  expect(await zoneAfter(60)).toBe('Pacific/Honolulu')
})

test('does without the time zone and the language of an account that hides them', async () => {
  const { site, jira } = await connectTestSite()
  const { accountId } = site.account
  site.on('GET /rest/api/3/myself', { body: { accountId, timeZone: null, locale: null } })
  // The id is that of a known priority but the name isn't, so the account's language decides. As
  // that is hidden, the id isn't relied on and the priority stays undefined.
  site.priorities[0]!.name = 'Blocker'
  site.addIssue({ priorityId: '1' })
  await ensureJiraAccountTimeZone(jira)
  const { tickets } = await listJiraTicketPage(jira, ['QM'], { updatedSince: NOON })
  expect(tickets).toMatchObject([{ key: 'QM-1', priority: undefined }])
})

test('looks up once which fields hold the sprints and the story points of a site', async () => {
  const { site, connection, jira } = await connectTestSite({
    settings: { sprintFieldId: 'customfield_77' },
  })
  site.sprints.push({ id: 2, name: 'Later', state: 'future', boardId: 1 })
  site.addIssue({ sprintIds: [1, 2], storyPoints: 5 })
  // The first lookup of the fields fails, and the ticket is still read, only without its sprint.
  const undo = site.on('GET /rest/api/3/field', 400)
  expect((await getJiraTicket(jira, 'QM-1')).sprint).toBeUndefined()
  undo()
  // The three reads start together and must share one lookup. With the failed one that makes two
  // requests, which also shows that a failure isn't kept as the result.
  const reads = [1, 2, 3].map(() => listJiraTicketPage(jira, ['QM']))
  for (const { tickets } of await Promise.all(reads)) {
    // The issue is in an active and a future sprint, and the active one wins.
    expect(tickets[0]?.sprint).toEqual({ id: `${connection.id}:sprint:1`, name: 'QM Sprint 1' })
    expect(tickets[0]?.customFields.storyPoints).toBe(5)
  }
  expect(site.asked('GET /rest/api/3/field')).toHaveLength(2)
})

test('reads priorities and story points of an account in any language', async () => {
  openTestStore()
  const { site, jira } = await connectTestSite()
  site.account.locale = 'de_DE'
  site.priorities.push({ id: '10001', name: 'Blocker' })
  // The first two ids belong to Jira's own priorities and are recognised in any language. `10001`
  // is the site's own and remains undefined.
  for (const priorityId of ['1', '5', '10001']) site.addIssue({ priorityId, storyPoints: 3 })
  // The field's shown name is German, so it has to be found by `untranslatedName`.
  site.on('GET /rest/api/3/field', {
    body: [
      {
        id: 'customfield_10016',
        name: 'Story-Punkte',
        untranslatedName: 'Story Points',
        schema: { type: 'number' },
      },
    ],
  })
  const { tickets } = await listJiraTicketPage(jira, ['QM'])
  expect(tickets.map(({ key, priority }) => [key, priority]).sort()).toEqual([
    ['QM-1', 'highest'],
    ['QM-2', 'lowest'],
    ['QM-3', undefined],
  ])
  expect(tickets[0]?.customFields.storyPoints).toBe(3)
  const { priorityOptions } = await getJiraEditMetadata(jira, tickets[0]!)
  expect(priorityOptions.at(0)).toEqual({ id: '1', name: 'Höchste', priority: 'highest' })
  // Listing the tickets and reading the edit metadata both depend on the language, yet the account
  // is asked for once.
  expect(site.asked('GET /rest/api/3/myself')).toHaveLength(1)
})

test('keeps to the boards of the project and the sprints of the board', async () => {
  const { site, connection, jira } = await connectTestSite()
  const [own] = site.boards
  site.projects.push({ ...site.projects[0]!, id: '10011', key: 'OPS', name: 'Operations' })
  // This board shows issues of QM too but is located in OPS, so it must not be listed among QM's
  // boards.
  site.boards.push({ ...own!, id: 2, name: 'Operations', projectKeys: ['QM', 'OPS'], locationKey: 'OPS' })
  site.sprints.push({ id: 2, name: 'Borrowed', state: 'active', boardId: 2 })
  site.addIssue({ sprintIds: [2] })
  const project = (await listJiraProjects(jira)).find(({ key }) => key === 'QM')!
  expect(projectSchema.parse(project)).toMatchObject({ id: `${connection.id}:project:10010`, name: 'Quartz' })

  const boards = await listJiraBoards(jira, project)
  expect(boards.map(({ name }) => name)).toEqual(['QM board'])
  const sprints = await listJiraSprintsForBoard(jira, project, boards[0]!)
  expect(sprints.map(({ name }) => name)).toEqual(['QM Sprint 1'])
  // Removes the OPS board, while its sprint still names it. With that board gone, the sprint that
  // QM's issue is in is listed with QM's board.
  site.boards.pop()
  const adopted = await listJiraSprintsForBoard(jira, project, boards[0]!)
  expect(adopted.map(({ name }) => name)).toEqual(['QM Sprint 1', 'Borrowed'])

  const statuses = await listJiraStatuses(jira, project)
  expect(statuses.map(({ category }) => category)).toEqual(['todo', 'in_progress', 'done'])
  const board = await getJiraBoardConfiguration(jira, project, boards[0]!)
  // Columns must refer to statuses by the same ids that `listJiraStatuses` gives, here one status
  // for each column in the same order.
  expect(boardSchema.parse(board).columns?.map(({ id, statusIds }) => [id, statusIds])).toEqual(
    statuses.map(({ id }, place) => [`${connection.id}:board:1:column:${place}`, [id]]),
  )
})

test('counts and names the issues of a project', async () => {
  const { site, jira } = await connectTestSite()
  const { id, updated } = site.addIssue()
  site.addIssue()
  expect(await countJiraIssuesForProject(jira, 'QM')).toBe(2)
  const first = await listJiraIssueKeyPage(jira, 'QM', 1)
  expect(first.issues).toEqual([{ externalId: id, key: 'QM-1', updatedAt: updated }])
  // An undefined token after the second page marks the end of the list.
  const second = await listJiraIssueKeyPage(jira, 'QM', 1, first.nextPageToken)
  expect(second).toMatchObject({ issues: [{ key: 'QM-2' }], nextPageToken: undefined })
})

test('reads as many comments as it takes to reach the last known one', async () => {
  const { site, jira } = await connectTestSite()
  // The comments are a minute apart, the oldest first.
  const times = Array.from({ length: 250 }, (_, minute) => new Date(minute * 60_000).toISOString())
  const ticket = addComments(site, times)
  const read = async (since?: string) => {
    // Counting from here leaves out the requests made before this read.
    const before = site.requests.length
    const { comments } = await listJiraComments(jira, ticket, { since })
    return [comments.length, comments[0]?.createdAt, site.requests.length - before]
  }
  // Pages hold 100 comments, so all 250 take three requests and come with the oldest first. With
  // `since`, the newest come first and reading stops early: after two pages for the time of the
  // newest comment, and after one for a time later than all of them.
  expect(await read()).toEqual([250, times[0], 3])
  expect(await read(times[249])).toEqual([200, times[249], 2])
  expect(await read('2026-01-01T00:00:00.000Z')).toEqual([100, times[249], 1])
})

/*
 * Tests reading through the request handlers and the ticket functions, with a test site in Jira's
 * place. Each test starts from a mirrored site, then changes what the site holds or answers and
 * compares the results with the store. Several of them check that an empty or shifting answer
 * doesn't delete stored records, while a complete one does.
 */
import { expect, test } from 'vitest'
import { confluenceRequests } from '../../../shared/confluence/confluence'
import { jiraRequests } from '../../../shared/jira/jira'
import type { Board } from '../../../shared/jira/jiraProjects'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { ask } from '../../shell/testing'
import { upsertConfluenceDocs } from '../../store/confluence/confluenceDocs'
import { listCommentsFromDb } from '../../store/jira/comments'
import { setSelectedProjectsInDb } from '../../store/jira/jiraProjects'
import { upsertSprints } from '../../store/jira/sprints'
import { listTicketsFromDb, upsertTickets } from '../../store/jira/tickets'
import { saveBoardMetadata } from '../sync/boardRecords'
import { getTicketCommentsSyncedAt } from '../sync/ticketComments'
import { refreshJiraComments } from './comments'
import { refreshJiraProjects } from './projects'
import { mirrorTestSite } from './testing'
import { getCachedJiraEditMetadata } from './updateCachedTicket'

const source = { providerId: 'jira', externalId: '1', url: '' }

test('lists what belongs to the workspace, and nothing in one without Jira', async () => {
  const { connection, tickets } = await mirrorTestSite([{}, {}, {}])
  const { projectId } = tickets[0]!
  const [own, ...others] = tickets.map(({ id }) => id)
  // Two of the three tickets move to another project, which makes that one the largest. It is the
  // space shown until the user chooses one.
  upsertTickets(
    connection.id,
    tickets.slice(1).map(ticket => ({ ...ticket, projectId: 'other' })),
  )
  const board = (id: string, values: Partial<Board>): Board => {
    const columns = [{ id: `${id}:column:0`, boardId: id, name: `Column of ${id}`, statusIds: [] }]
    return { id, source, projectId, name: id, type: 'scrum', columns, ...values }
  }
  // A board is left out when most of its known tickets belong elsewhere: 'borrowed' has one own
  // ticket of three, 'half own' one of two, and 'new' none that is known. The empty projectId of
  // 'own' is filled from the metadata. As 'new' has no columns, those of 'own' are the first
  // found.
  saveBoardMetadata(connection.id, {
    projectId,
    projectKey: 'QM',
    syncedAt: '',
    boards: [
      board('new', { issueIds: ['unknown'], columns: [] }),
      board('own', { issueIds: [own!], projectId: '' }),
      board('half own', { issueIds: [own!, others[0]!] }),
      board('borrowed', { issueIds: [own!, ...others] }),
    ],
  })
  setSelectedProjectsInDb(connection.id, [projectId])
  upsertSprints(connection.id, [{ id: 's', source, projectId, name: 'Sprint', state: 'active' }])
  upsertConfluenceDocs(connection.id, [{ id: 'd', source, title: 'Sprint', spaceId: 'QM', updatedAt: '' }])
  // Asks anew on each call, so the same lists can be compared after the active space or workspace
  // changes.
  const lists = async () => ({
    tickets: (await ask(jiraRequests.jiraListTickets)).length,
    shown: (await ask(jiraRequests.jiraListTickets, { ofShownSpace: true })).map(
      ({ projectId }) => projectId,
    ),
    projects: (await ask(jiraRequests.jiraListProjects)).map(({ key }) => key),
    sprints: (await ask(jiraRequests.jiraListSprints)).map(({ id }) => id),
    boards: (await ask(jiraRequests.jiraListBoards)).map(({ id }) => id),
    columns: (await ask(jiraRequests.jiraListBoardColumns)).map(({ name }) => name),
    docs: (await ask(confluenceRequests.confluenceListDocs)).length,
    found: (await ask(confluenceRequests.confluenceSearchDocs, { query: 'sprint' })).length,
    ranked: (await ask(confluenceRequests.confluenceRankDocsForTicket, { ticketId: own })).length,
  })
  expect(await lists()).toEqual({
    tickets: 3,
    shown: ['other', 'other'],
    projects: ['QM'],
    sprints: ['s'],
    boards: ['new', 'own', 'half own'],
    columns: ['Column of own'],
    docs: 1,
    found: 1,
    ranked: 1,
  })
  // The chosen space now wins over the largest, since it is among the stored projects.
  await ask(workspaceRequests.preferencesSetActiveSpaces, { activeJiraSpaceId: projectId })
  expect((await lists()).shown).toEqual([projectId])
  // The new workspace has no Jira connection, so its lists must be empty although the records of
  // the first are still stored.
  await ask(workspaceRequests.workspacesCreate, { name: 'Another client' })
  expect(await lists()).toEqual({
    tickets: 0,
    shown: [],
    projects: [],
    sprints: [],
    boards: [],
    columns: [],
    docs: 0,
    found: 0,
    ranked: 0,
  })
})

test('takes a project for deleted only on the word of someone signed in', async () => {
  const { site, connection } = await mirrorTestSite([{}])
  // The empty list comes as a success, so only the check of the account can tell it from a site
  // whose projects are really gone.
  const nobody = site.on('GET /rest/api/3/project/search', { body: { values: [], isLast: true, total: 0 } })
  site.on('GET /rest/api/3/myself', 401, 1)
  await expect(refreshJiraProjects()).rejects.toThrow('Jira rejected the saved credentials.')
  expect(listTicketsFromDb(connection.id)).toHaveLength(1)

  nobody()
  // Now the account is accepted and the list has another project in place of the old one, so the
  // old one's tickets go with it.
  site.projects = [{ ...site.projects[0]!, id: '7', key: 'NEW' }]
  expect((await refreshJiraProjects()).map(({ key }) => key)).toEqual(['NEW'])
  expect(listTicketsFromDb(connection.id)).toEqual([])
})

test('a comment goes when Jira no longer has it, on the word of a complete list for someone signed in', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const { id: ticketId } = tickets[0]!
  const issue = site.issues[0]!
  const addComment = (number: number) => {
    // The number counts minutes and may run past 59: 101 becomes 01:41. So each comment has its
    // own time, in ascending order.
    const created = new Date(Date.UTC(2025, 0, 1, 0, number)).toISOString()
    const body = { type: 'doc', version: 1, content: [] }
    const authorId = site.account.accountId
    issue.comments.push({ id: `${number}`, authorId, body, created, updated: created })
  }
  // With 100 comments to a page, 102 need a second one.
  for (let number = 0; number < 102; number += 1) addComment(number)
  const read = async () => (await refreshJiraComments(ticketId)).length
  expect(await read()).toBe(102)

  const path = 'GET /rest/api/3/issue/QM-1/comment'
  // The first comment of the next page moves to the one before, which was read already.
  site.on(
    path,
    (_, answer) => {
      // The page is taken before the comment is removed, so it still holds comments 0 to 99. After
      // that, comment 100 is at place 99, and the second page starts with 101.
      const reply = answer()
      issue.comments.shift()
      return reply
    },
    1,
  )
  // Comment 100 was on neither page, so this reading can't prove that any comment is gone, and all
  // 102 stay. The next one is undisturbed and drops comment 0.
  expect(await read()).toBe(102)
  expect(await read()).toBe(101)

  site.on(path, { body: { comments: [], startAt: 0, maxResults: 100, total: 0 } }, 1)
  site.on('GET /rest/api/3/myself', 401, 1)
  await expect(read()).rejects.toThrow('Jira rejected the saved credentials.')
  expect(listCommentsFromDb(ticketId)).toHaveLength(101)

  // One of 101 comments is left. This list is complete and not empty, so the other 100 are
  // deleted.
  issue.comments.splice(1)
  expect(await read()).toBe(1)
})

test('offers the people of the tickets first, where thousands may be given one', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const [robin] = site.users
  const others = Array.from({ length: 200 }, (_, place) => ({ ...robin!, accountId: `712020:${place}` }))
  // Puts Robin in place 201, far beyond the 50 people offered, so only being on a ticket can bring
  // Robin to the front.
  site.users.unshift(...others)
  const { assigneeOptions } = await getCachedJiraEditMetadata(tickets[0]!.id)
  expect(assigneeOptions.map(({ id }) => id).slice(0, 2)).toEqual([robin!.accountId, '712020:0'])
  expect(assigneeOptions).toHaveLength(50)
})

test('notes when comments were read, from before the request', async () => {
  const { site, connection, tickets } = await mirrorTestSite([{}])
  const ticketId = tickets[0]!.id
  const reading = site.hold(/^GET .*comment/)
  const refreshing = refreshJiraComments(ticketId)
  // The request has reached the site but isn't answered yet, so a time noted before asking can't
  // be later than the one taken here. ISO times in UTC compare correctly as strings.
  await reading.arrived
  const arrivedAt = new Date().toISOString()
  reading.release()
  expect(await refreshing).toEqual([])
  expect(getTicketCommentsSyncedAt(connection.id, ticketId)! <= arrivedAt).toBe(true)
})

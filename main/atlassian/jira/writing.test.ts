/*
 * Runs the functions that write to Jira against a simulated site, and checks both what they return
 * and what the site holds afterwards. `site.on` sets or wraps the answer to an address,
 * `site.asked` gives the requests that an address got, and `site.issues` shows which writes took
 * effect. Keeping these apart matters most where an answer is lost, since the write may have been
 * carried out all the same.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ticketEditMetadataSchema, ticketSchema } from '../../../shared/jira/jiraTickets'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import type { Site } from '../../http/accessSource'
import { sleep } from '../../http/sleep'
import { upsertProjects } from '../../store/jira/jiraProjects'
import { openTestStore } from '../../store/testing/openTestStore'
import { markdownToAdf } from '../richText/markdownToAdf'
import { connectTestSite } from '../testing'
import { createJiraTicket, getJiraCreateMetadata } from './createTicket'
import { getJiraEditMetadata } from './editMetadata'
import { listJiraProjects } from './projects'
import { getJiraTicket } from './tickets'
import { addJiraComment, rankJiraTicket, transitionJiraTicket, updateJiraTicket } from './ticketWrites'

// With `spy`, the module keeps its real behavior and only becomes observable, so the waiting
// itself has to be switched off before each test.
vi.mock('../../http/sleep', { spy: true })
// `void` matters here: Vitest takes a function returned from `beforeEach` for a cleanup and would
// call the mock after the test.
beforeEach(() => void vi.mocked(sleep).mockReset().mockResolvedValue())

const newTicket = { projectKey: 'QM', issueTypeId: '10101', title: 'Ship it', description: 'To *production*' }
type Send = (jira: Site) => Promise<unknown>
/**
 * One number serves all three kinds of write. It is 1 once `addIssue` has run, and each
 * transition, comment or new ticket that takes effect adds 1.
 */
const doneTwice = (site: AtlassianSite) =>
  site.issues.length + site.issues[0]!.comments.length + site.issues[0]!.histories.length

test.each<{ name: string; path: string; send: Send }>([
  {
    name: 'a transition',
    path: '/rest/api/3/issue/QM-1/transitions',
    // The last argument is the status that transition 21 leads to. Without it a move whose answer
    // is lost could never be recognized as done.
    send: jira => transitionJiraTicket(jira, { key: 'QM-1' }, '21', '10001'),
  },
  {
    name: 'a comment',
    path: '/rest/api/3/issue/QM-1/comment',
    send: jira => addJiraComment(jira, 'QM-1', 'Done'),
  },
  {
    name: 'a new ticket',
    path: '/rest/api/3/issue',
    send: jira => createJiraTicket(jira, newTicket),
  },
])('sends $name again only when it surely did not arrive', async ({ path, send }) => {
  const { site, jira } = await connectTestSite()
  site.addIssue()
  const address = `POST ${path}`
  // A 429 means that Jira turned the request away, so even a write marked `sendOnce` may go out
  // again: two requests, but only one effect.
  site.on(address, { status: 429, headers: { 'retry-after': '0' } }, 1)
  await send(jira)
  expect(site.asked(address)).toHaveLength(2)
  expect(doneTwice(site)).toBe(2)

  // The first move has left the issue in 10001. Unless it is put back, the lookup after the lost
  // answer would find that status even if the second move had never arrived.
  site.issues[0]!.statusId = '10000'
  site.on(
    address,
    (_, answer) => {
      // The site carries out the write first and then drops the connection, so the effect exists
      // but its answer is lost.
      answer()
      return 'break'
    },
    1,
  )
  await send(jira)
  expect(site.asked(address)).toHaveLength(3)
  // A 503 leaves open whether the write arrived, so it is not repeated. It is an answer, though,
  // so nothing is looked up either: the transition fails here although the issue already has the
  // wanted status.
  site.on(address, 503, 1)
  await expect(send(jira)).rejects.toThrow('Jira request failed with HTTP 503.')
  expect(site.asked(address)).toHaveLength(4)
  expect(doneTwice(site)).toBe(3)
})

test('says so when nobody knows whether something arrived', async () => {
  const { site, jira } = await connectTestSite()
  site.addIssue()
  // This breaks each of the three writes before it takes effect. The search address does not
  // contain "issue", so looking for a lost ticket still works and finds nothing.
  site.on(/^POST .*issue/, 'break')
  await expect(transitionJiraTicket(jira, { key: 'QM-1' }, '21', '10001')).rejects.toThrow(
    'Jira did not answer. The move may have arrived: sync before you try again.',
  )
  // Somebody else's comment has the same words, and so has an earlier one of one's own.
  site.issues[0]!.comments.push(
    {
      id: '1',
      authorId: 'somebody',
      body: markdownToAdf('Done'),
      created: '2999-01-01T00:00:00.000Z',
      updated: '',
    },
    {
      id: '2',
      authorId: site.account.accountId,
      body: markdownToAdf('Done'),
      created: '2020-01-01T00:00:00.000Z',
      updated: '',
    },
  )
  // The first comment fails on its author, and the second on its time, which lies before the
  // moment of sending. Neither may pass for the lost one.
  await expect(addJiraComment(jira, 'QM-1', 'Done')).rejects.toThrow(
    'Jira did not answer. The comment may have arrived: refresh before you send it again.',
  )
  await expect(createJiraTicket(jira, newTicket)).rejects.toThrow(
    'Jira did not answer. The ticket may be there: sync before you create it again.',
  )
  // Counts the searches of all three attempts together. The move adds none, because it is looked
  // for by reading the issue itself.
  expect(site.asked(/search\/jql/)).toHaveLength(11)
})

test('takes for done what Jira said yes to, whatever happens to its answer', async () => {
  openTestStore()
  const { site, connection, jira } = await connectTestSite()
  upsertProjects(connection.id, await listJiraProjects(jira))
  // The new ticket can't be read back, yet creating it must still succeed and return the values
  // expected below.
  site.on(/^GET .*QM-1/, 500)
  const ticket = await createJiraTicket(jira, { ...newTicket, labels: ['release'] })
  const [issue] = site.issues
  expect(ticketSchema.parse(ticket)).toMatchObject({
    id: `${connection.id}:ticket:${issue!.id}`,
    projectId: `${connection.id}:project:10010`,
    key: 'QM-1',
    title: 'Ship it',
    description: { body: 'To *production*' },
    labels: ['release'],
  })

  expect(await addJiraComment(jira, 'QM-1', 'Well done')).toMatchObject({
    id: `${connection.id}:comment:${issue!.comments[0]!.id}`,
    author: { displayName: 'Robin Ferrer' },
    body: { body: 'Well done' },
    createdAt: issue!.comments[0]!.created,
  })
  // The comment is stored and a good status arrives, but the body breaks off. That counts as
  // posted, so the result is undefined instead of an error, and nothing is sent twice.
  site.on(/^POST .*comment/, (_, answer) => ({ ...answer(), cut: 'break' }))
  expect(await addJiraComment(jira, 'QM-1', 'Once more')).toBeUndefined()
  expect(issue!.comments).toHaveLength(2)
  // This answer creates nothing at the site. Unlike a comment, a ticket whose answer can't be read
  // is reported as lost, and the earlier 'Ship it' is not taken for it.
  site.on('POST /rest/api/3/issue', { status: 201, body: 'no JSON' })
  await expect(createJiraTicket(jira, newTicket)).rejects.toThrow(
    'Jira did not answer. The ticket may be there',
  )
})

test('creates a ticket without a description where the screen has no field for one', async () => {
  const { site, jira } = await connectTestSite()
  site.projects[0]!.lockedFields = ['description']
  // White space alone counts as no description, so the locked field does not get in the way.
  const ticket = await createJiraTicket(jira, { ...newTicket, description: ' \n' })
  expect(ticket).toMatchObject({ key: 'QM-1', description: { body: '' } })
})

test('keeps what markdown cannot hold when a typo next to it is mended', async () => {
  const { site, jira } = await connectTestSite()
  const text = (words: string) => ({ type: 'paragraph', content: [{ type: 'text', text: words }] })
  const image = {
    type: 'mediaSingle',
    attrs: { layout: 'center' },
    content: [{ type: 'media', attrs: { type: 'file', id: 'a1', collection: '' } }],
  }
  const description = { type: 'doc', version: 1, content: [text('Mend teh build'), image, text('Then rest')] }
  site.addIssue({ description })
  const ticket = await getJiraTicket(jira, 'QM-1')
  const mended = ticket.description.body.replace('teh', 'the')
  // No base text is passed, so the description that Jira has now serves as the base. Only the
  // first paragraph differs from it, and the image has to survive untouched.
  await updateJiraTicket(jira, ticket, { description: mended })
  const content = [text('Mend the build'), image, text('Then rest')]
  expect(site.issues[0]?.description?.content).toEqual(content)

  // The current description is read before anything is written. When that fails, the update must
  // stop there, or the image would be overwritten.
  site.on('GET /rest/api/3/issue/QM-1', 404)
  await expect(updateJiraTicket(jira, ticket, { description: 'New' })).rejects.toThrow('404')
  expect(site.issues[0]?.description?.content).toEqual(content)
})

test.each([
  { patch: { assigneeId: null }, fields: { assignee: null } },
  { patch: { title: 'New', labels: [] }, fields: { summary: 'New', labels: [] } },
  {
    patch: { priorityId: '2', assigneeId: '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90' },
    fields: { priority: { id: '2' }, assignee: { accountId: '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90' } },
  },
])('changes no more than $patch', async ({ patch, fields }) => {
  const { site, jira } = await connectTestSite()
  site.addIssue()
  await updateJiraTicket(jira, { key: 'QM-1' }, patch)
  // Exactly one request: without a description in the patch, nothing has to be read first.
  expect(site.requests).toMatchObject([{ method: 'PUT', body: { fields }, status: 204 }])
  // `toMatchObject` would let additional fields pass, so the body is compared in full. Absent
  // values vanish in the JSON, while null and an empty list are sent and clear the field.
  expect(site.requests[0]!.body).toEqual({ fields })
})

test('fails when Jira could not move a ticket, although its answer is a good one', async () => {
  const { site, jira } = await connectTestSite()
  for (const _ of [1, 2]) site.addIssue()
  const rank = () => rankJiraTicket(jira, { issueKey: 'QM-2', rankBeforeIssue: 'QM-1' })
  await rank()
  expect(site.issues[1]!.rank).toBeLessThan(site.issues[0]!.rank)
  // 207 is a good status for the request as a whole. Only the 403 inside the entry tells that the
  // move failed, and it becomes the status of the error.
  site.on(/rank/, { status: 207, body: { entries: [{ issueKey: 'QM-2', status: 403, errors: ['No'] }] } })
  await expect(rank()).rejects.toThrow('Jira request failed with HTTP 403: No.')
})

test('tells what may be changed, and offers people from all over a large site', async () => {
  openTestStore()
  const { site, connection, jira } = await connectTestSite()
  const [robin] = site.users
  // The copies give up the token, or all 201 users would share Robin's.
  for (let count = 0; count < 200; count += 1)
    site.users.push({
      ...robin!,
      accountId: `a${count}`,
      displayName: `Person ${count}`,
      apiToken: undefined,
    })
  // Robin is at index 0 and `a0` at index 1, so the slice begins with `a99` and leaves 101
  // members. Only 50 of them are offered below, and nobody from the first hundred users.
  const memberIds = site.users.slice(100).map(({ accountId }) => accountId)
  Object.assign(site.projects[0]!, { memberIds, lockedFields: ['labels'] })
  site.addIssue()
  const ticket = await getJiraTicket(jira, 'QM-1')
  const metadata = ticketEditMetadataSchema.parse(await getJiraEditMetadata(jira, ticket))
  expect(metadata.editableFields).toMatchObject({ title: true, labels: false, assignee: true })
  expect(metadata.priorityOptions[0]).toEqual({ id: '1', name: 'Highest', priority: 'highest' })
  expect(metadata.assigneeOptions).toHaveLength(50)
  expect(metadata.assigneeOptions[0]).toMatchObject({ id: 'a99', displayName: 'Person 99' })
  expect(metadata.transitionOptions[0]).toEqual({
    id: '21',
    name: 'In Progress',
    to: {
      id: `${connection.id}:status:${ticket.projectId}:10001`,
      name: 'In Progress',
      category: 'in_progress',
    },
  })
  expect(await getJiraCreateMetadata(jira, 'QM')).toEqual([
    { id: '10101', name: 'Task' },
    { id: '10102', name: 'Bug' },
  ])
})

/*
 * Changes, ranks, creates and comments on Jira tickets against a test site, then compares what the
 * call returned, what the local database holds and what the site holds. mirrorTestSite gives each
 * test a site together with the tickets already stored from it. From there a test edits
 * site.issues to play a colleague, has requests refused with site.on, or keeps one hanging with
 * site.hold to fix the order of overlapping events.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { JiraUpdateTicketInput, Ticket } from '../../../shared/jira/jiraTickets'
import type { AtlassianSite } from '../../../test/atlassian/startAtlassianSite'
import { sleep } from '../../http/sleep'
import { deleteSecrets, storeSecret } from '../../store/connections/connectionSecrets'
import { removeConnectionFromDb, upsertConnectionToDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { upsertSprints } from '../../store/jira/sprints'
import { getTicketFromDb, upsertTickets } from '../../store/jira/tickets'
import { addCommentToCachedJiraTicket } from './comments'
import { createCachedTicket } from './createCachedTicket'
import { rankCachedJiraTicket } from './rankCachedTicket'
import { mirrorTestSite } from './testing'
import { updateCachedJiraTicket } from './updateCachedTicket'

vi.mock('../../http/sleep', { spy: true })
// The mock is itself a function, and Vitest would run a function returned from beforeEach as a
// cleanup, hence the void. The reset takes back the endless sleep that some tests set.
beforeEach(() => void vi.mocked(sleep).mockReset().mockResolvedValue())

const robin = '712020:0a1c8f52-7f0e-4d7b-9c4e-2b7a3f6d1e90'
const newTicket = { projectKey: 'QM', issueTypeId: '10101', title: 'Ship it', description: '' }

// What is expected of the stored ticket stands under here, and of the site's issue under there.
// The first case also names a priority and an assignee that its patch leaves out, to show that
// they stay. The fourth sends a priority that only this test adds: the site keeps its id, while
// the ticket here reads medium.
test.each<{ patch: JiraUpdateTicketInput['patch']; here: object; there: object }>([
  {
    patch: { title: 'New', description: 'Say *why*', labels: ['release'] },
    here: { title: 'New', description: { body: 'Say *why*' }, labels: ['release'], priority: 'medium' },
    there: { summary: 'New', labels: ['release'], assigneeId: robin },
  },
  { patch: { assigneeId: null }, here: { assignee: undefined }, there: { assigneeId: null } },
  {
    patch: { assigneeId: robin, priorityId: '1' },
    here: { assignee: { displayName: 'Robin Ferrer' }, priority: 'highest' },
    there: { assigneeId: robin, priorityId: '1' },
  },
  { patch: { priorityId: 'critical' }, here: { priority: 'medium' }, there: { priorityId: 'critical' } },
  {
    patch: { transitionId: '21' },
    here: { status: { name: 'In Progress', category: 'in_progress' }, title: 'Old' },
    there: { statusId: '10001' },
  },
])('changes $patch in Jira and here', async ({ patch, here, there }) => {
  const { site, tickets } = await mirrorTestSite([{ summary: 'Old', assigneeId: robin }])
  site.priorities.push({ id: 'critical', name: 'Critical' })
  const { id } = tickets[0]!
  const startedAt = new Date().toISOString()
  const stored = await updateCachedJiraTicket({ ticketId: id, patch })
  // toMatchObject wants an expected key to exist even if its value is undefined. The spread
  // supplies assignee where the stored ticket lacks it, and a real assignee still overrides it.
  expect({ assignee: undefined, ...stored }).toMatchObject(here)
  expect(stored.updatedAt >= startedAt).toBe(true)
  expect(getTicketFromDb(id)).toEqual(stored)
  expect(site.issues[0]).toMatchObject(there)
  // Jira looks through everybody for the people who can be assigned, so it is asked only when it has to be.
  expect(site.asked(/assignable/)).toHaveLength(patch.assigneeId ? 1 : 0)
})

test('a priority chosen under its German name is the same here', async () => {
  const { site, tickets } = await mirrorTestSite([{ summary: 'Old' }])
  site.account.locale = 'de_DE'
  const { priority } = await updateCachedJiraTicket({ ticketId: tickets[0]!.id, patch: { priorityId: '1' } })
  expect(priority).toBe('highest')
})

test('a change brings along what the workflow and others have changed', async () => {
  // This sleep never ends, so an update that awaited it would run into the test's time limit.
  vi.mocked(sleep).mockReturnValue(new Promise(() => {}))
  const { site, connection, tickets } = await mirrorTestSite([{ summary: 'Old', sprintIds: [1] }])
  const [{ id: ticketId, projectId, source, sprint }] = tickets as [Ticket]
  // The sprint is stored too, and the next check proves that the ticket shows it. Otherwise its
  // absence at the end would prove nothing.
  upsertSprints(connection.id, [{ ...sprint!, projectId, source, state: 'active' }])
  expect(getTicketFromDb(ticketId)?.sprint).toEqual(sprint)
  // Taking this transition also assigns the caller, which the patch doesn't mention.
  site.projects[0]!.transitions = [{ id: '21', name: 'Start', to: '10001', assignsCaller: true }]
  const updated = new Date().toISOString()
  Object.assign(site.issues[0]!, { summary: 'Renamed in Jira', sprintIds: [], updated })
  const moved = await updateCachedJiraTicket({ ticketId, patch: { transitionId: '21' } })
  expect(moved).toMatchObject({
    title: 'Renamed in Jira',
    status: { name: 'In Progress' },
    assignee: { displayName: 'Robin Ferrer' },
  })
  expect(moved.sprint).toBeUndefined()
  expect(getTicketFromDb(ticketId)).toEqual(moved)
})

test('two quick changes do not undo each other', async () => {
  const { site, tickets } = await mirrorTestSite([{ summary: 'Old' }])
  const ticketId = tickets[0]!.id
  // The rename goes out as a PUT and is held here. The status change travels as a POST to the
  // transitions, so it can overtake the rename.
  const first = site.hold('PUT /rest/api/3/issue/QM-1')
  const renaming = updateCachedJiraTicket({ ticketId, patch: { title: 'New' } })
  await first.arrived
  await updateCachedJiraTicket({ ticketId, patch: { transitionId: '21' } })
  first.release()
  // The rename finishes last, yet must not bring back the status from before it began.
  expect(await renaming).toMatchObject({ title: 'New', status: { name: 'In Progress' } })
})

test('what Jira has taken counts as saved, also when its connection went meanwhile', async () => {
  const { site, connection, tickets } = await mirrorTestSite([{ summary: 'Old' }])
  const request = site.hold('PUT /rest/api/3/issue/QM-1')
  const renaming = updateCachedJiraTicket({ ticketId: tickets[0]!.id, patch: { title: 'New' } })
  await request.arrived
  removeConnectionFromDb(connection.id)
  request.release()
  expect(await renaming).toMatchObject({ key: 'QM-1', title: 'New' })
  // The late answer must not put a ticket back whose connection is gone.
  expect(getTicketFromDb(tickets[0]!.id)).toBeUndefined()
})

test("keeps a colleague's blocks, and sends nothing where both changed the same one", async () => {
  const paragraph = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] })
  const document = (...texts: string[]) => ({ type: 'doc', version: 1, content: texts.map(paragraph) })
  const { site, tickets } = await mirrorTestSite([{ description: document('one', 'two') }])
  const ticketId = tickets[0]!.id
  // Each save carries a new title as well, so a conflict in the description has to hold back the
  // title too. Without baseDescription, the text stored here is the common starting point.
  const save = (description: string, baseDescription?: string) =>
    updateCachedJiraTicket({ ticketId, patch: { title: 'New', description }, baseDescription })

  site.issues[0]!.description = document('one', 'two, says Mia')
  expect((await save('one, say I\n\ntwo')).description.body).toBe('one, say I\n\ntwo, says Mia')
  expect(site.issues[0]!.description).toEqual(document('one, say I', 'two, says Mia'))

  // The stored text now begins with "one, say I". Jira has "ONE" and the user sends "One", so both
  // sides have changed the first block and the save is refused.
  site.issues[0]!.description = document('ONE', 'two, says Mia')
  const changes = site.asked(/^PUT/).length
  await expect(save('One\n\ntwo, says Mia')).rejects.toThrow(
    'The description was changed in Jira meanwhile. Sync, then save again.',
  )
  expect(site.asked(/^PUT/)).toHaveLength(changes)
  // With Jira's present text named as the base, "One" is a change by the user alone, and the same
  // description goes through.
  expect((await save('One\n\ntwo, says Mia', 'ONE\n\ntwo, says Mia')).description.body).toContain('One')
})

test('changes nothing here that Jira refused, and keeps what it took', async () => {
  const { site, tickets } = await mirrorTestSite([{ summary: 'Old' }])
  const ticketId = tickets[0]!.id
  const before = getTicketFromDb(ticketId)!
  const save = (patch: JiraUpdateTicketInput['patch']) => updateCachedJiraTicket({ ticketId, patch })
  site.on(/^POST .*transitions/, 400)
  await expect(save({ transitionId: '21' })).rejects.toThrow(/^Jira request failed with HTTP 400/)
  expect(getTicketFromDb(ticketId)).toEqual(before)

  // The title is taken before the status is refused, and the message has to say so, or the user
  // would think both were lost.
  await expect(save({ title: 'New', transitionId: '21' })).rejects.toThrow(
    'Saved, but Jira refused the status: Jira request failed with HTTP 400',
  )
  expect(getTicketFromDb(ticketId)).toMatchObject({ title: 'New', status: before.status })
})

test('keeps the order of the backlog', async () => {
  const day = (number: number) => ({ created: `2026-03-0${number}T12:00:00.000Z` })
  const { site, connection, tickets } = await mirrorTestSite([day(3), day(2), day(1)])
  const [a, b, c] = tickets.map(({ id }) => id) as [string, string, string]
  const elsewhere = { ...tickets[0]!, id: `${connection.id}:ticket:0`, key: 'OPS-1', projectId: 'other' }
  upsertTickets(connection.id, [{ ...elsewhere, source: { ...elsewhere.source, externalId: '0' } }])
  // Tickets without a rank are dropped, which is why OPS-1 never shows up. Ranks are compared as
  // numbers, because as text 10 would come before 2.
  const order = (listed: Ticket[]) =>
    listed
      .filter(({ customFields }) => customFields.rank)
      .sort((one, other) => Number(one.customFields.rank) - Number(other.customFields.rank))
      .map(({ key, customFields }) => `${customFields.rank} ${key}`)
  const inJira = (at: AtlassianSite) => at.issues.toSorted((one, other) => one.rank - other.rank)

  const listed = await rankCachedJiraTicket({ ticketId: c, beforeTicketId: a })
  expect(order(listed)).toEqual(['1 QM-3', '2 QM-1', '3 QM-2'])
  expect([listed.length, listed[0]!.key]).toEqual([4, 'QM-3'])
  // These neighbours contradict each other: QM-3 is first and QM-1 second, so no place lies before
  // the one and after the other. beforeTicketId decides, and QM-2 goes to the top.
  const both = { ticketId: b, beforeTicketId: c, afterTicketId: a }
  expect(order(await rankCachedJiraTicket(both))).toEqual(['1 QM-2', '2 QM-3', '3 QM-1'])
  expect(order(await rankCachedJiraTicket({ ticketId: b, afterTicketId: c }))).toEqual([
    '1 QM-3',
    '2 QM-2',
    '3 QM-1',
  ])
  expect(inJira(site).map(({ key }) => key)).toEqual(['QM-3', 'QM-2', 'QM-1'])

  // The moves above have filled this list. Emptied here, it can show that both refusals come
  // before anything is sent.
  site.requests = []
  const rankBefore = (beforeTicketId: string) => rankCachedJiraTicket({ ticketId: c, beforeTicketId })
  await expect(rankBefore(elsewhere.id)).rejects.toThrow('within the selected project backlog.')
  await expect(rankBefore('nowhere')).rejects.toThrow('That task is not in the local cache.')
  expect(site.requests).toEqual([])
})

test('a new place in the backlog hides nothing that others have changed', async () => {
  vi.mocked(sleep).mockReturnValue(new Promise(() => {}))
  const { site, tickets } = await mirrorTestSite([{}, {}])
  const [ticketId, beforeTicketId] = tickets.map(({ id }) => id) as [string, string]
  // The issue that is moved has also been renamed. Storing its new rank alone would leave the old
  // title here.
  Object.assign(site.issues[0]!, { summary: 'Renamed in Jira', updated: new Date().toISOString() })
  await rankCachedJiraTicket({ ticketId, beforeTicketId })
  expect(getTicketFromDb(ticketId)).toMatchObject({ title: 'Renamed in Jira', customFields: { rank: 1 } })
})

test('shows what was written although reading it back fails', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  const first = '**Done**, see [the plan](https://a.example):\n\n- one\n- two'
  await addCommentToCachedJiraTicket(tickets[0]!.id, first)
  const [said, list] = site.issues[0]!.comments[0]!.body!.content!
  expect([said!.content![0], list!.type]).toEqual([
    { type: 'text', text: 'Done', marks: [{ type: 'strong' }] },
    'bulletList',
  ])
  // From here on reads fail while writes still succeed. The results can only come from what was
  // sent, what the writes answered and what is stored here.
  site.on(/^GET /, 503)
  expect(await addCommentToCachedJiraTicket(tickets[0]!.id, 'Second')).toMatchObject([
    { body: { body: first } },
    { body: { body: 'Second' }, author: { displayName: 'Robin Ferrer' } },
  ])
  expect(site.issues[0]!.comments).toHaveLength(2)

  const created = await createCachedTicket(newTicket)
  expect(getTicketFromDb(created.id)).toMatchObject({ title: 'Ship it', projectId: tickets[0]!.projectId })
})

test('what Jira has taken is no failure, although the disk is full', async () => {
  const { site, tickets } = await mirrorTestSite([{}])
  // The triggers make inserts into these two tables fail. They have to come after mirrorTestSite,
  // which stores tickets of its own.
  for (const table of ['tickets', 'comments'])
    getDb().exec(
      `CREATE TRIGGER full_${table} BEFORE INSERT ON ${table} BEGIN SELECT raise(FAIL, 'full'); END`,
    )
  // Each call below has to resolve although its result can't be stored. A rejection would look
  // like a failed write and invite the user to send it twice.
  expect(await createCachedTicket(newTicket)).toMatchObject({ key: 'QM-2' })
  const posted = await addCommentToCachedJiraTicket(tickets[0]!.id, 'Hello')
  expect(posted).toMatchObject([{ body: { body: 'Hello' } }])
  expect(site.issues[0]!.comments).toHaveLength(1)
  const change = { ticketId: tickets[0]!.id, patch: { title: 'Ship it today' } }
  expect(await updateCachedJiraTicket(change)).toMatchObject({ title: 'Ship it today' })
})

test('writes nothing without leave', async () => {
  const { site, connection, tickets } = await mirrorTestSite([{}])
  const comment = () => addCommentToCachedJiraTicket(tickets[0]!.id, 'Hello')
  const create = () => createCachedTicket(newTicket)
  // The id is the same, so this replaces the connection. Its token is still there, and the
  // refusals rest on authMode alone.
  upsertConnectionToDb({ ...connection, authMode: 'cloud' })
  await expect(comment()).rejects.toThrow('Keep legacy local credentials for write actions')
  await expect(create()).rejects.toThrow('Jira write access requires a legacy-local connection')
  upsertConnectionToDb(connection)
  deleteSecrets(connection.id)
  await expect(comment()).rejects.toThrow('Jira credentials are missing. Reconnect Jira and try again.')
  await expect(create()).rejects.toThrow('Jira credentials are missing. Reconnect and try again.')
  // The secrets are still missing, yet the messages speak of connecting: the status is looked at
  // before the credentials.
  upsertConnectionToDb({ ...connection, status: 'disconnected' })
  await expect(comment()).rejects.toThrow('Connect Jira before commenting.')
  await expect(create()).rejects.toThrow('Connect Jira before creating a ticket.')
  // Another workspace's site may have a ticket of the same key.
  upsertConnectionToDb({ ...connection, id: 'another' })
  // With a token of its own, the second connection is fit for writing. The refusal can only come
  // from the ticket belonging to the first one.
  storeSecret('another', 'apiToken', 'token')
  await expect(comment()).rejects.toThrow('That task is not in the local cache.')
  expect(site.requests).toEqual([])
})

/*
 * Exercises the storing, reading, searching and soft deletion of tickets against a test store that
 * is opened anew for each test. The setup saves one status, one person and one active sprint, and
 * the tests then write sample tickets through `upsertTickets` and compare what the reading
 * functions return. Some tests go to the database directly, for commit links and for the keys of
 * deleted tickets, which the listing functions leave out.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { getDb } from '../database'
import { deleteCommitTicketLink } from '../gitlab/commitTicketLinks'
import { saveSyncMetadata } from '../sync/syncMetadata'
import { syncScopes } from '../sync/syncScopes'
import { checkTestStore, openTestStore } from '../testing/openTestStore'
import { sampleTicket as ticket } from '../testing/sampleTickets'
import { listCommentsFromDb, upsertComments } from './comments'
import { upsertStatuses } from './jiraStatuses'
import { upsertUsers } from './jiraUsers'
import { upsertSprints } from './sprints'
import { searchTicketsFromDb } from './ticketQueries'
import {
  clearTicketSprintAssignments,
  getTicketFromDb,
  listTicketIdsForSprintFromDb,
  listTicketsFromDb,
  readTicketsFromDb,
  softDeleteMissingTicketsForProject,
  upsertTickets,
} from './tickets'

const ada = { id: 'c:user:ada', displayName: 'Ada', email: 'ada@team.example' }
const spring = { id: 'c:sprint:1', name: 'Spring' }

// Tickets keep only the ids of their status, people and sprint, so a name reads back only if it is
// saved here or by the test itself.
beforeEach(() => {
  openTestStore()
  upsertStatuses('c', 'c:project:1', [{ id: 'todo', name: 'To do', category: 'todo' }])
  upsertUsers('c', [ada])
  upsertSprints('c', [
    {
      ...spring,
      source: { providerId: 'jira', externalId: '1', url: 'https://team.example/sprints/1' },
      projectId: 'c:project:1',
      state: 'active',
    },
  ])
})

/**
 * Stores without `sprintAuthoritative`, so a ticket given without a sprint keeps the one it
 * already has.
 */
const store = (...tickets: Ticket[]) => upsertTickets('c', tickets)
const stored = (number: number) => getTicketFromDb(`c:ticket:${number}`)
/**
 * `day` has to be a single digit, since the zero before it is fixed.
 */
const comment = (id: string, body: string, day: number) => ({
  id,
  author: ada,
  body: { format: 'markdown' as const, body },
  createdAt: `2025-03-0${day}T10:00:00.000Z`,
})

test('gives a ticket back as it was stored, with the names that are known by now', () => {
  const full = ticket(1, {
    description: { format: 'markdown', body: 'Twice on *slow* networks' },
    assignee: ada,
    reporter: { id: 'c:user:gone', displayName: 'Gone' },
    priority: 'high',
    labels: ['api', 'a "quoted" one'],
    sprint: spring,
  })
  // Neither the reporter "Gone" nor the status "New" is saved in a table of its own, so both come
  // back as "Unknown", and the category "done" becomes "other".
  store(full, ticket(2, { status: { id: 'new', name: 'New', category: 'done' } }))
  upsertComments('c', full.id, [comment('c:comment:2', 'Later', 2), comment('c:comment:1', 'First', 1)])
  // Without this record the two comments would not be counted: ticket 2 has none and so comes back
  // without a `commentCount`.
  saveSyncMetadata('c', 'jira', `${syncScopes.comments}${full.id}`, {})

  const unknown = { displayName: 'Unknown' }
  expect(stored(1)).toStrictEqual({ ...full, reporter: { id: 'c:user:gone', ...unknown }, commentCount: 2 })
  expect(stored(2)).toStrictEqual({
    ...ticket(2),
    status: { id: 'new', name: 'Unknown', category: 'other' },
  })

  // The comment is sent under ticket 2 but its id is known from ticket 1: the text changes, and it
  // stays with ticket 1.
  upsertComments('c', 'c:ticket:2', [comment('c:comment:1', 'First, corrected', 1)])
  expect(listCommentsFromDb(full.id)).toStrictEqual([
    comment('c:comment:1', 'First, corrected', 1),
    comment('c:comment:2', 'Later', 2),
  ])
})

test('only the pages of a sprint take a ticket out of its sprint', () => {
  store(ticket(1, { sprint: spring }), ticket(2, { sprint: spring }), ticket(3))
  // These carry no sprint and are not authoritative, so the upsert falls back to the stored
  // sprint.
  store(ticket(1), ticket(2))
  expect(listTicketIdsForSprintFromDb('c', spring.id)).toEqual(new Set(['c:ticket:1', 'c:ticket:2']))

  upsertTickets('c', [ticket(1)], { sprintAuthoritative: true })
  expect(listTicketIdsForSprintFromDb('c', spring.id)).toEqual(new Set(['c:ticket:2']))

  // Ticket 1 has already left, so ticket 2 is the only row that changes.
  expect(clearTicketSprintAssignments('c', spring.id)).toBe(1)
  upsertTickets('c', [ticket(3, { sprint: spring })], { sprintAuthoritative: true })
  expect(listTicketIdsForSprintFromDb('c', spring.id)).toEqual(new Set(['c:ticket:3']))
})

test('a second sync leaves one row and one search entry for each ticket', () => {
  const titles = () => searchTicketsFromDb({ query: 'refund' }).map(({ title }) => title)
  store(ticket(1, { title: 'Refund twice' }), ticket(2, { title: 'Refunds by mail' }))
  store(ticket(1, { title: 'Refund once' }), ticket(2, { title: 'Letters by mail' }))
  expect(titles()).toEqual(['Refund once'])
  checkTestStore()

  // Only external id 2 is reported, which marks ticket 1 as deleted. Ticket 2 lost the word with
  // its new title, so neither the word search nor its fallback finds anything.
  softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['2']))
  clearTicketSprintAssignments('c', spring.id)
  expect(titles()).toEqual([])
  store(ticket(1, { title: 'Refund once' }))
  expect(titles()).toEqual(['Refund once'])
  // The returning ticket took up its old row again; a second one would make three.
  expect(listTicketsFromDb('c')).toHaveLength(2)
  checkTestStore()
})

test('a list of any length can be read while others write', async () => {
  // 1100 tickets are read in parts of 500, 500 and 100. The times repeat after 700, so the order
  // must also hold among equal ones; they compare as text, which puts "0" last.
  store(...Array.from({ length: 1100 }, (_, index) => ticket(index + 1, { updatedAt: String(index % 700) })))
  const listed = listTicketsFromDb('c')
  // Not awaited on purpose: the call fixes the order of the rows and reads the first 500, then
  // yields, so the write below lands before the last part is read.
  const reading = readTicketsFromDb('c')
  const last = listed.at(-1)!
  store({ ...last, updatedAt: 'now' })
  // The last ticket shows its new content in its old place, though "now" sorts after every digit
  // and would come first in a fresh list.
  expect(await reading).toStrictEqual([...listed.slice(0, -1), { ...last, updatedAt: 'now' }])
})

test('a large workspace can be read by parts, what is being worked on first', async () => {
  store(
    ticket(1, { sprint: spring, updatedAt: '1' }),
    ...[2, 3, 4].map(number => ticket(number, { updatedAt: String(number) })),
    ticket(5, { projectId: 'c:project:2', updatedAt: '5' }),
  )
  const read = async (choice: Parameters<typeof readTicketsFromDb>[1]) =>
    (await readTicketsFromDb('c', choice)).map(({ source }) => Number(source.externalId))
  // Ticket 1 is the oldest but is in the active sprint, so it takes the first of the two places
  // and ticket 4, the newest, the other. The result is then ordered by update, hence 4 before 1.
  expect(await read({ projectId: 'c:project:1', limit: 2 })).toEqual([4, 1])
  expect(await read({ projectId: 'c:project:1' })).toEqual([4, 3, 2, 1])
  expect(await read({ exceptProjectId: 'c:project:1' })).toEqual([5])
})

test('marks what Jira no longer reports, and a later page brings it back with its links', () => {
  store(ticket(1), ticket(2), ticket(3, { projectId: 'c:project:2' }))
  // The same external id under another connection is a separate ticket, which the deletion in "c"
  // must leave alone.
  upsertTickets('d', [{ ...ticket(1), id: 'd:ticket:1' }])
  getDb().exec(`
    INSERT INTO commit_ticket_links (id, commit_id, ticket_id, jira_key, link_source, confidence, created_at)
    VALUES ('l1', 'x', 'c:ticket:1', 'PAY-1', 'manual', '1', ''),
           ('l2', 'x', 'c:ticket:2', 'PAY-2', 'manual', '1', ''),
           ('l3', 'y', 'c:ticket:1', 'PAY-1', 'message_parse', '0.9', ''),
           ('removed', 'z', 'c:ticket:1', 'PAY-1', 'message_parse', '0.9', '')`)
  // The link stays in the table as suppressed, in the form that marks a removal by a person, so
  // the ticket's return must not bring it back.
  deleteCommitTicketLink('z', 'c:ticket:1')
  const suppressed = () =>
    getDb().prepare('SELECT id FROM commit_ticket_links WHERE suppressed = 1').pluck().all()

  // Ticket 3 is not reported either, but belongs to another project and is not counted.
  expect(softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['2']))).toBe(1)
  // A ticket already marked is no longer live, so repeating the call changes nothing.
  expect(softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['2']))).toBe(0)
  expect(listTicketsFromDb().map(({ id }) => id)).toEqual(['c:ticket:3', 'c:ticket:2', 'd:ticket:1'])
  expect(suppressed()).toEqual(['l1', 'l3', 'removed'])

  // "l1" is manual too, but has a confidence, so it is shown again along with "l3".
  store(ticket(1))
  expect(stored(1)?.key).toBe('PAY-1')
  expect(suppressed()).toEqual(['removed'])
})

test('a deleted ticket leaves its key to the one that Jira gives it to next', () => {
  store(ticket(1), ticket(2))
  softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['2']))
  // Before ticket 11 is written, the deleted holder's key gets its external id appended: "PAY-1"
  // becomes "PAY-1~1".
  store(ticket(11, { key: 'PAY-1' }))
  const keys = getDb().prepare('SELECT key FROM tickets ORDER BY id').pluck()
  expect(keys.all()).toEqual(['PAY-1~1', 'PAY-1', 'PAY-2'])

  // Only deleted tickets give up their keys, and ticket 2 is live. The failure undoes the whole
  // batch, so ticket 12 is not stored either and three rows remain.
  expect(() => store(ticket(12), ticket(13, { key: 'PAY-2' }))).toThrow('UNIQUE')
  expect(keys.all()).toHaveLength(3)
})

test("the backlog's own order outlives a sync, but not a move to another project", () => {
  const ranked = { jiraProjectKey: 'PAY', rank: 3 }
  store(ticket(1, { customFields: ranked }), ticket(2, { customFields: ranked }))
  // Neither ticket brings a rank now: ticket 1 keeps its stored 3, while ticket 2 changes project
  // and loses it.
  store(ticket(1, { title: 'From Jira' }), ticket(2, { projectId: 'c:project:2' }))
  expect(stored(1)).toMatchObject({ title: 'From Jira', customFields: ranked })
  expect(stored(2)?.customFields).toEqual({ jiraProjectKey: 'PAY' })

  // A rank that comes with the ticket wins over the stored one.
  store(ticket(1, { customFields: { jiraProjectKey: 'PAY', rank: 1 } }))
  expect(stored(1)?.customFields).toEqual({ jiraProjectKey: 'PAY', rank: 1 })
})

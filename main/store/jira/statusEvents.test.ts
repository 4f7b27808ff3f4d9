/*
 * Runs the stored status moves against a test store: first how they are written, ordered and read
 * for a ticket, a project and the changelog sync, then how a status's category reaches moves that
 * are already stored. Each test opens its own store and builds its rows through the upsert
 * functions. The expected values follow from the order of these calls, so moving one changes the
 * outcome.
 */
import { expect, test } from 'vitest'
import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { openTestStore } from '../testing/openTestStore'
import { sampleTicket } from '../testing/sampleTickets'
import { getStatusFromDb, learnStatuses, upsertStatuses } from './jiraStatuses'
import { upsertUsers } from './jiraUsers'
import {
  hasStatusEventsForProject,
  listStatusEventsForTicketFromDb,
  listTicketKeysForChangelogSync,
  readStatusEventsForFlow,
  type TicketStatusEvent,
  upsertTicketStatusEvents,
} from './statusEvents'
import { softDeleteMissingTicketsForProject, upsertTickets } from './tickets'

/**
 * The history id doubles as the day of the month, so '2' gives 2025-03-02, and it has to be a
 * single digit from 1 to 9. Moves of the same history share their time and differ only by
 * itemIndex.
 */
const event = (
  ticket: number,
  historyId: string,
  itemIndex: number,
  changes: Partial<TicketStatusEvent> = {},
): TicketStatusEvent => ({
  id: `c:status-event:c:ticket:${ticket}:${historyId}:${itemIndex}`,
  connectionId: 'c',
  ticketId: `c:ticket:${ticket}`,
  historyId,
  itemIndex,
  toStatusId: 'done',
  toStatusCategory: 'done',
  createdAt: `2025-03-0${historyId}T09:00:00.000Z`,
  ...changes,
})

test('tells how tickets moved', async () => {
  openTestStore()
  const ada = { id: 'ada', displayName: 'Ada' }
  upsertUsers('c', [ada])
  upsertStatuses('c', 'c:project:1', [{ id: 'done', name: 'Done', category: 'done' }])
  upsertTickets('c', [
    sampleTicket(1, { assignee: ada }),
    sampleTicket(2),
    sampleTicket(3, { projectId: 'c:project:2' }),
  ])
  // Deliberately out of order: the expected sequence is history 1, then items 0 and 1 of history
  // 2, which share a time and need item_index to be told apart.
  upsertTicketStatusEvents([
    event(1, '2', 1),
    event(1, '2', 0, { fromStatusId: 'done', toStatusId: 'lost', toStatusCategory: 'other' }),
    event(1, '1', 2),
    event(2, '1', 0),
    event(3, '1', 0),
  ])
  // Has the same ticket, history and item as a move above, so it adds the actor to that row and
  // the ticket still has three moves.
  upsertTicketStatusEvents([event(1, '1', 2, { actorUserId: 'ada' })])
  upsertTicketStatusEvents([])
  // Ticket 2 is deleted by this, as only '1' is reported. Its history can still be read below, but
  // the flow leaves it out. Ticket 3 belongs to another project and stays.
  softDeleteMissingTicketsForProject('c', 'c:project:1', new Set(['1']))

  const first = { toStatus: 'Done', toStatusCategory: 'done', createdAt: event(1, '1', 0).createdAt }
  // The status 'lost' was never stored, so its name falls back to "Unknown", while the category
  // comes from the move itself.
  const second = { toStatus: 'Unknown', toStatusCategory: 'other', createdAt: event(1, '2', 0).createdAt }
  const third = { ...first, createdAt: second.createdAt }
  expect(listStatusEventsForTicketFromDb('c:ticket:1')).toStrictEqual([
    { ...first, actor: 'Ada' },
    { ...second, fromStatus: 'Done' },
    third,
  ])
  expect(listStatusEventsForTicketFromDb('c:ticket:2')).toHaveLength(1)

  const ofFirstTicket = { ticketId: 'c:ticket:1', ticketKey: 'PAY-1', assigneeName: 'Ada' }
  const flow = [first, second, third].map(move => ({ ...ofFirstTicket, ...move }))
  expect(await readStatusEventsForFlow('c', 'c:project:1')).toStrictEqual(flow)
  expect(await readStatusEventsForFlow('c')).toStrictEqual([
    ...flow,
    { ticketId: 'c:ticket:3', ticketKey: 'PAY-3', ...first },
  ])
  expect([1, 2, 4].map(number => hasStatusEventsForProject('c', `c:project:${number}`))).toEqual([
    true,
    true,
    false,
  ])

  const keys = (since?: string) =>
    listTicketKeysForChangelogSync('c', 'c:project:1', since).map(({ key }) => key)
  // The deleted PAY-2 is listed too, and first, because it was updated later than PAY-1. The next
  // line shows that the lower bound is inclusive.
  expect(keys()).toEqual(['PAY-2', 'PAY-1'])
  expect(keys(sampleTicket(2).updatedAt)).toEqual(['PAY-2'])
})

test('a status that changes its category takes nothing out of the past, and one without a category gets that of its like', () => {
  openTestStore()
  const status = (project: number, name: string, category: StatusCategory) => ({
    id: `c:status:c:project:${project}:7`,
    name,
    category,
  })
  const categories = () =>
    [1, 2].map(ticket => listStatusEventsForTicketFromDb(`c:ticket:${ticket}`)[0]?.toStatusCategory)
  // The id ends in ':7' like that of project 1's status, and this ending is how learnStatuses
  // finds the like.
  const named = { id: status(2, '', 'other').id, externalId: '7', name: 'Shipped', isDone: false }
  const toStatus = (project: number) => ({ toStatusId: status(project, '', 'other').id })
  // Both moves start as 'done' and lead to statuses that aren't stored yet. No tickets are needed,
  // since the history reads the moves alone.
  upsertTicketStatusEvents([event(1, '1', 0, toStatus(1)), event(2, '1', 0, toStatus(2))])

  upsertStatuses('c', 'c:project:1', [status(1, 'Released', 'in_progress')])
  // Project 2's status takes over both name and category from project 1, so "Shipped" is dropped
  // and the second move turns from 'done' into 'in_progress'.
  learnStatuses('c', 'c:project:2', [named])
  expect(categories()).toEqual(['in_progress', 'in_progress'])
  expect(getStatusFromDb(named.id).name).toBe('Released')
  upsertStatuses('c', 'c:project:1', [status(1, 'Released', 'done')])
  upsertStatuses('c', 'c:project:2', [status(2, 'Parked', 'other')])
  // Changes nothing: the project itself has just reported the status as 'other', and that
  // outweighs isDone from a history.
  learnStatuses('c', 'c:project:2', [{ ...named, isDone: true }])
  expect(categories()).toEqual(['done', 'other'])
})

/*
 * Pins down the pure functions behind the board: which board is shown, which tickets belong to it,
 * how filters narrow them, how they fall into columns and when a drop asks for a move. Most cases
 * are table rows that hold an input and the expected keys or labels, so a new rule usually needs
 * just a new row. The small builders below fill in the fields that a case doesn't care about, and
 * their defaults matter: tickets and boards meet through the project `pay`.
 */
import { describe, expect, test } from 'vitest'
import { filterBoardsByTicketMembership } from '../../../../shared/jira/filterBoardsByTicketMembership'
import type { Board } from '../../../../shared/jira/jiraProjects'
import type { Ticket, TicketEditMetadata } from '../../../../shared/jira/jiraTickets'
import type { TeamMember } from '../../../../shared/teams/teams'
import {
  filterTicketsByAssignees,
  listBoardAssignees,
  UNASSIGNED_ASSIGNEE_ID,
} from '../../../model/assignees'
import { filterTicketsByPriorities } from '../../../model/priorities'
import { sampleTicket } from '../../../model/testing/sampleTicket'
import { buildBoardColumnViews, filterTransitionsByTargetStatusIds, shouldRequestColumnMove } from './columns'
import { filterTicketsByQuery } from './filterTicketsByQuery'
import { getScopedBoardTickets, selectBoard } from './selectBoard'

const keys = (tickets: readonly Ticket[]) => tickets.map(({ key }) => key)
/**
 * The id is the name in lower case, so `Ines` is `ines` in the filter sets and in the members'
 * `jiraUserId`.
 */
const person = (displayName: string) => ({ id: displayName.toLowerCase(), displayName })
const status = (id: string, category: Ticket['status']['category']) => ({ id, name: id, category })

/**
 * Has neither `columns` nor `issueIds` unless a case adds them, so by default a board takes the
 * tickets of its project and the columns handed over as fallback.
 */
function sampleBoard(fields: Partial<Board>): Board {
  const source = { providerId: 'jira', externalId: '1', url: '' }
  return { id: 'board', source, projectId: 'pay', name: 'Board', type: 'scrum', ...fields }
}

/**
 * Id and name are the same, so the labels expected further down are the ids given here.
 */
const column = (id: string, ...statusIds: string[]) => ({ id, boardId: 'board', name: id, statusIds })

describe('which board, and which tickets are on it', () => {
  // `plain` has no column list and `empty` has one of length zero; `selectBoard` passes over both
  // when it looks for a board with columns. The column of `laidOut` has no statuses, which makes
  // no difference to that choice.
  const plain = sampleBoard({ id: 'plain' })
  const empty = sampleBoard({ id: 'empty', columns: [] })
  const laidOut = sampleBoard({ id: 'laid-out', columns: [column('a')] })

  test.each([
    { name: 'the chosen one', boards: [plain, laidOut], chosen: 'plain', shown: 'plain' },
    {
      name: 'one with columns in place of one that is gone',
      boards: [empty, laidOut],
      chosen: 'gone',
      shown: 'laid-out',
    },
    { name: 'the first where none has columns', boards: [empty, plain], chosen: undefined, shown: 'empty' },
    { name: 'none', boards: [], chosen: 'plain', shown: undefined },
  ])('$name', ({ boards, chosen, shown }) => {
    expect(selectBoard(boards, chosen)?.id).toBe(shown)
  })

  // The board's `issueIds` are compared with ticket ids, so the cases below need `sampleTicket` to
  // give a ticket an id equal to its key.
  const tickets = [
    sampleTicket({ key: 'PAY-1' }),
    sampleTicket({ key: 'PAY-2' }),
    sampleTicket({ key: 'WEB-1', projectId: 'web' }),
  ]
  // The result keeps the order of the tickets, not of the board's list: `WEB-1, PAY-2` comes back
  // as `PAY-2, WEB-1`. A list with only unknown ids still counts as a list and gives nothing,
  // while an empty or capped one gives way to the project, which is why `WEB-1` drops out of the
  // last case.
  test.each([
    { name: 'all without a board', board: undefined, shown: ['PAY-1', 'PAY-2', 'WEB-1'] },
    {
      name: 'those that the board lists',
      board: { issueIds: ['WEB-1', 'PAY-2'] },
      shown: ['PAY-2', 'WEB-1'],
    },
    { name: 'none of a list that we know nothing of', board: { issueIds: ['old'] }, shown: [] },
    { name: "the project's where the board lists none", board: { issueIds: [] }, shown: ['PAY-1', 'PAY-2'] },
    {
      name: "the project's where the list was cut off",
      board: { issueIds: ['WEB-1'], issueIdsCapped: true },
      shown: ['PAY-1', 'PAY-2'],
    },
  ])('$name', ({ board, shown }) => {
    expect(keys(getScopedBoardTickets(tickets, board && sampleBoard(board)))).toEqual(shown)
  })

  // A board stays as long as foreign tickets don't outnumber the project's own: 3 against 3 is
  // kept, 2 against 3 isn't.
  test.each([
    { own: 3, foreign: 3, kept: true },
    { own: 2, foreign: 3, kept: false },
    { own: 0, foreign: 0, kept: true },
    { own: 0, foreign: 1, kept: false },
  ])('a board with $own tickets of the project and $foreign of others', ({ own, foreign, kept }) => {
    const known = Array.from({ length: own + foreign }, (_, index) =>
      sampleTicket({ key: `T-${index}`, projectId: index < own ? 'pay' : 'web' }),
    )
    // The extra id belongs to no known ticket and must not count as foreign, or the tie of 3
    // against 3 would tip over.
    const board = sampleBoard({ issueIds: [...known.map(({ id }) => id), 'unknown'] })
    expect(filterBoardsByTicketMembership([board], known, 'pay')).toEqual(kept ? [board] : [])
    // Without a project to compare with, the board is kept whatever the numbers.
    expect(filterBoardsByTicketMembership([board], known, undefined)).toEqual([board])
  })
})

describe('filters', () => {
  // `PAY-3` is the one without an assignee. `10` stands in the key of the first ticket and in the
  // title of the second, so one query can prove that both are searched.
  const tickets = [
    sampleTicket({ key: 'PAY-10', title: 'Refund twice', assignee: person('Ines'), priority: 'high' }),
    sampleTicket({ key: 'PAY-2', title: 'Ledger 10', assignee: person('Bo') }),
    sampleTicket({ key: 'PAY-3', title: 'Round half-even', priority: 'low' }),
    sampleTicket({ key: 'PAY-4', title: 'Payout', assignee: person('Ada') }),
  ]
  // The cast lets a member go without the fields that these cases don't set.
  const member = (jiraUserId: string | undefined, displayName: string, sortOrder: number) =>
    ({ jiraUserId, displayName, sortOrder }) as TeamMember

  // In the last case Ines is matched by id despite another display name, and Bo by name, without
  // regard to case and outer spaces, as he has no id. Their `sortOrder` decides, not their place
  // in the array. The names listed are those on the tickets, and whoever isn't in the team follows
  // before `Unassigned`.
  test.each([
    { name: 'by name', members: undefined, order: ['Ada', 'Bo', 'Ines', 'Unassigned'] },
    {
      name: 'as before when no member has a ticket',
      members: [member('x', 'X', 0)],
      order: ['Ada', 'Bo', 'Ines', 'Unassigned'],
    },
    {
      name: "the team first, in the team's order",
      members: [member('ines', 'I. Carvalho', 1), member(undefined, ' BO ', 0)],
      order: ['Bo', 'Ines', 'Ada', 'Unassigned'],
    },
  ])('assignees are listed $name', ({ members, order }) => {
    expect(listBoardAssignees(tickets, members).map(({ displayName }) => displayName)).toEqual(order)
  })

  test.each([
    { name: 'nothing chosen', shown: tickets, expected: ['PAY-10', 'PAY-2', 'PAY-3', 'PAY-4'] },
    {
      name: 'nobody',
      shown: filterTicketsByAssignees(tickets, new Set([UNASSIGNED_ASSIGNEE_ID])),
      expected: ['PAY-3'],
    },
    {
      name: 'two people',
      shown: filterTicketsByAssignees(tickets, new Set(['ines', 'ada'])),
      expected: ['PAY-10', 'PAY-4'],
    },
    {
      name: 'no priority',
      shown: filterTicketsByPriorities(tickets, new Set(['none'])),
      expected: ['PAY-2', 'PAY-4'],
    },
    {
      name: 'a blank query',
      shown: filterTicketsByQuery(tickets, '  '),
      expected: ['PAY-10', 'PAY-2', 'PAY-3', 'PAY-4'],
    },
    {
      name: 'a query in key or title',
      shown: filterTicketsByQuery(tickets, ' 10 '),
      expected: ['PAY-10', 'PAY-2'],
    },
    { name: 'a query in any case', shown: filterTicketsByQuery(tickets, 'pay-1'), expected: ['PAY-10'] },
  ])('$name', ({ shown, expected }) => {
    expect(keys(shown)).toEqual(expected)
  })
})

describe('columns', () => {
  const tickets = [
    sampleTicket({ key: 'A', status: status('open', 'todo') }),
    sampleTicket({ key: 'B', status: status('review', 'in_progress') }),
    sampleTicket({ key: 'C', status: status('blocked', 'other') }),
  ]
  // Expects `Done` although no ticket is in it: a category column stays when it is empty.
  const byCategory = { 'To Do': ['A'], 'In Progress': ['B'], Done: [], Other: ['C'] }

  // In the first case `B` appears twice because two columns hold `review`, and `Parked` is left
  // out for having no status. In the second, `B` and `C` appear nowhere, as no column has their
  // status. The third falls through to categories because its only column is filtered away.
  test.each([
    {
      name: "the board's own, less those without a status",
      board: { columns: [column('Doing', 'review', 'open'), column('Parked'), column('Review', 'review')] },
      fallback: [],
      shown: { Doing: ['A', 'B'], Review: ['B'] },
    },
    { name: 'those handed over for it', board: {}, fallback: [column('New', 'open')], shown: { New: ['A'] } },
    {
      name: 'categories without any',
      board: { columns: [column('Parked')] },
      fallback: [],
      shown: byCategory,
    },
    { name: 'categories without a board', board: undefined, fallback: [], shown: byCategory },
  ])('$name', ({ board, fallback, shown }) => {
    const views = buildBoardColumnViews(tickets, board && sampleBoard(board), fallback)
    // Labels must differ within a case, since the object keeps one entry per label.
    expect(Object.fromEntries(views.map(view => [view.label, keys(view.tickets)]))).toEqual(shown)
  })

  test('only a column that another status leads to asks for a move', () => {
    // This is ticket `A` in status `open`, so `['open', 'review']` already covers it and no move
    // is needed.
    const [ticket] = tickets
    const asked = [['review'], ['open', 'review'], []].map(ids => shouldRequestColumnMove(ticket, ids))
    expect([...asked, shouldRequestColumnMove(undefined, ['review'])]).toEqual([true, false, false, false])
  })

  test('transitions are offered that end in the column', () => {
    const transition = (id: string) => ({ id, name: id, to: status(id, 'in_progress') })
    const metadata = { transitionOptions: [transition('x'), transition('y')] } as TicketEditMetadata
    // An empty or absent list means no restriction here, so both transitions come back. For
    // `shouldRequestColumnMove` an empty list means the opposite: no move at all.
    const offered = [['y'], ['z'], [], undefined].map(ids =>
      filterTransitionsByTargetStatusIds(metadata, ids).map(({ id }) => id),
    )
    expect(offered).toEqual([['y'], [], ['x', 'y'], ['x', 'y']])
    expect(filterTransitionsByTargetStatusIds(undefined, ['y'])).toEqual([])
  })
})

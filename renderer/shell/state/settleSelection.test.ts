/*
 * Checks how the selected ticket, sprint, board and page follow the lists and the shown space.
 * Selections are settled within `store.set`, so the tests change the store and read the outcome
 * from it or through the selectors. The fixtures are cast because they hold only some of the
 * fields of their types.
 */
import { expect, test } from 'vitest'
import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import type { Board, Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import { openShell } from '../testing/openShell'
import { scopedTickets, selectedDocument, selectedTicket } from './derive'
import { listDocs } from './listDocs'

const projects = ['p1', 'p2'].map(id => ({ id, key: id })) as Project[]
const tickets = [
  { id: 't1', projectId: 'p1' },
  { id: 't2', projectId: 'p2' },
] as Ticket[]
/**
 * The closed s0 stands before the active s1, so a default of s1 can't come from list order. p2 has
 * only a closed sprint, which has to do there.
 */
const sprints = [
  { id: 's0', projectId: 'p1', state: 'closed' },
  { id: 's1', projectId: 'p1', state: 'active' },
  { id: 's2', projectId: 'p2', state: 'closed' },
] as Sprint[]
/**
 * In p1 the default is expected to be b1, which has a column, although b0 is listed first. b2 is
 * taken without any.
 */
const boards = [
  { id: 'b0', projectId: 'p1' },
  { id: 'b1', projectId: 'p1', columns: [{}] },
  { id: 'b2', projectId: 'p2' },
] as Board[]
const docs = [
  { id: 'd1', spaceId: 'A' },
  { id: 'd2', spaceId: 'B' },
] as DocSummary[]

test('selections stay while they are offered, and move with the space', () => {
  const { store } = openShell()
  // Only the ticket is chosen here; sprint, board and page have to be filled in by the store.
  store.set({ projects, tickets, sprints, boards, docs, selectedTicketId: 't1', ticketDrawerOpen: true })
  const selected = () => {
    const { selectedTicketId, selectedSprintId, selectedBoardId, selectedDocId, ticketDrawerOpen } =
      store.get()
    return [selectedTicketId, selectedSprintId, selectedBoardId, selectedDocId, ticketDrawerOpen]
  }
  expect(selected()).toEqual(['t1', 's1', 'b1', 'd1', true])

  // s0 and b0 are not the defaults, but p1 offers them, so they must not be replaced.
  store.set({ selectedSprintId: 's0', selectedBoardId: 'b0', selectedDocId: 'd1' })
  expect(selected()).toEqual(['t1', 's0', 'b0', 'd1', true])

  // Moves both spaces in one change. Sprint, board and page get a successor in the new space,
  // while the ticket gets none and its drawer closes.
  store.set({
    preferences: { ...defaultPreferences, activeJiraSpaceId: 'p2', activeConfluenceSpaceId: 'B' },
  })
  expect(selected()).toEqual([undefined, 's2', 'b2', 'd2', false])
})

test('a space that nobody chose stays while a sync fills others, until it vanishes', () => {
  const { store } = openShell()
  // Only p2 has a ticket at first, so the page shows p2 without any preference for it.
  store.set({ projects, tickets: tickets.slice(1), selectedTicketId: 't2', ticketDrawerOpen: true })
  const more = ['t3', 't4'].map(id => ({ id, projectId: 'p1' })) as Ticket[]
  // p1 now has three tickets against one in p2, which must not pull the page away from the open
  // ticket.
  store.set({ tickets: [...more, ...tickets] })
  expect(store.get()).toMatchObject({ selectedTicketId: 't2', ticketDrawerOpen: true })
  // With p2 no longer among the projects, the page has to fall back to p1.
  store.set({ projects: projects.slice(0, 1) })
  expect(scopedTickets(store.get()).map(({ id }) => id)).toEqual(['t3', 't4', 't1'])
})

test('a ticket of another space opens where it is cited, until the space changes', () => {
  const { store, actions } = openShell(
    {},
    { projects: [...projects, { id: 'p3', key: 'p3' } as Project], tickets },
  )
  actions.openTicketDetail('t2')
  // A copied array is news to the store although its tickets are the same, so the selection is
  // settled again and has to survive that.
  store.set({ tickets: [...tickets] })
  expect(selectedTicket(store.get())?.id).toBe('t2')
  expect(store.get().ticketDrawerOpen).toBe(true)
  // p3 has no tickets and isn't the space of t2, so this is a change of space whichever one was
  // shown before.
  store.set({ preferences: { ...defaultPreferences, activeJiraSpaceId: 'p3' } })
  expect(store.get()).toMatchObject({ selectedTicketId: undefined, ticketDrawerOpen: false })
})

test('a list keeps its identity until something it depends on changes', () => {
  const { store, actions } = openShell({}, { projects, tickets })
  const before = scopedTickets(store.get())
  actions.showView('board')
  // `toBe` matters here: an equal but new array would look like a change to whatever compares
  // lists by identity.
  expect(scopedTickets(store.get())).toBe(before)
})

test('a page opened from a ticket is read although the list does not hold it, until the space changes', async () => {
  const old = { id: 'old', spaceId: 'B', title: 'Old' } as ConfluenceDocument
  const { store, actions } = openShell({ getConfluenceDocument: async () => old }, { docs })
  actions.openRelatedDoc('old')
  await expect.poll(() => selectedDocument(store.get())).toEqual(old)
  // `listDocs` keeps the loaded body of the selected page along with those of listed ones. Without
  // that, `selectedDocument` would find nothing for `old` after this.
  store.set(listDocs([...docs]))
  expect(selectedDocument(store.get())).toEqual(old)
  expect(store.get()).toMatchObject({ activeView: 'docs', docState: 'idle' })
  // The old page lies in space B as well, yet the change of space ends its stay: d2 is the page
  // that the list holds for B.
  store.set({ preferences: { ...defaultPreferences, activeConfluenceSpaceId: 'B' } })
  expect(store.get().selectedDocId).toBe('d2')
})

/*
 * Drives the shell's actions through a store opened with stubbed bridge calls and a starting
 * state, then checks the state they leave behind. The recurring pattern is a race: an answer is
 * held back, something else is selected, closed or switched to meanwhile, and the answer is then
 * given or failed. What must hold is that a late answer still reaches the record it belongs to
 * without disturbing what is on screen by then. Where a test depends on reads that start by
 * themselves when the selection or the lists change, it runs followSelection and stops it at the
 * end.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ConfluenceDocument, DocSummary } from '../../../shared/confluence/confluence'
import type { Board, Project } from '../../../shared/jira/jiraProjects'
import type { Comment, Ticket, TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import type { TeamDetail } from '../../../shared/teams/teams'
import { heldAnswer, settled } from '../../foundation/testing/heldAnswer'
import { selectedDocument } from '../state/derive'
import { followSelection } from '../state/followSelection'
import { openShell } from '../testing/openShell'

/**
 * The key equals the id, so the messages expected below can name a ticket as t1 or t2. The cast
 * hides that these records have no other fields: code that starts to need a title or a status must
 * get it added here.
 */
const [one, two] = ['t1', 't2'].map(id => ({ id, key: id, projectId: 'p1' })) as [Ticket, Ticket]
const comments = [{ id: 'c1' }] as Comment[]

test('a saved ticket replaces its entry, whichever ticket is selected by then', async () => {
  const held = heldAnswer<Ticket>()
  const { store, actions } = openShell(
    { updateJiraTicket: () => held.answer },
    { tickets: [one, two], selectedTicketId: 't1' },
  )
  const saving = actions.updateSelectedTicket({ ticketId: 't1', patch: { title: 'New' } })
  // The selection moves to t2 while the save of t1 is pending, so an update that went by the
  // selected ticket would overwrite the wrong entry.
  actions.openTicketDetail('t2')
  const saved = { ...one, title: 'New' }
  held.give(saved)
  await saving
  expect(store.get()).toMatchObject({ tickets: [saved, two], selectedTicketId: 't2' })
})

// The value of leave names the action that runs between the start of the save and its failure. The
// first row has none, so the panel of t1 is still open when the error arrives.
test.each([
  { where: 'in its panel, while that is open' },
  { where: 'in a notice, once another ticket is open', leave: 'openTicketDetail' as const },
  { where: 'in a notice, once the panel is closed', leave: 'closeTicketDrawer' as const },
  {
    where: 'in a notice of its workspace, once another one is shown',
    leave: 'handleSelectWorkspace' as const,
  },
])('a failed save is told $where', async ({ leave }) => {
  const held = heldAnswer<Ticket>()
  const { store, actions } = openShell({ updateJiraTicket: () => held.answer }, { tickets: [one, two] })
  actions.openTicketDetail('t1')
  // The key for the message is looked up when the save starts. That is why the text can still say
  // t1 in the last row, where the switch has replaced the ticket list before the failure.
  const saving = actions.updateSelectedTicket({ ticketId: 't1', patch: { title: 'New' } })
  // One argument serves all three actions. For openTicketDetail it is an id that no ticket here
  // has, which is enough: the selected id no longer equals t1, so the panel of t1 counts as out of
  // sight.
  if (leave) await actions[leave]('client')
  held.fail(new Error('Offline.'))
  // The error reaches the caller as well, whether or not a notice is shown, so a form can keep
  // what was typed.
  await expect(saving).rejects.toThrow('Offline.')
  const text = 'The changes to t1 were not saved. Offline.'
  // Without leave this is undefined, which makes the last check assert that there is no notice.
  // Otherwise the notice carries home, the workspace where the save began, even when client is
  // shown by then.
  const notice = leave && { kind: 'error', text, workspaceId: 'home' }
  expect(store.get().appNotice).toEqual(notice)
})

test('a comment that was not added is no news once it was', async () => {
  let isOnline = false
  // The stub reads isOnline at each call, so the same action fails first and succeeds when it is
  // repeated.
  const { store, actions } = openShell(
    { addJiraComment: () => (isOnline ? Promise.resolve(comments) : Promise.reject(new Error('Offline.'))) },
    { tickets: [one], selectedTicketId: 't1' },
  )
  await expect(actions.addSelectedComment('Hello')).rejects.toThrow('Offline.')
  expect(store.get().appNotice?.text).toBe('The comment on t1 was not added. Offline.')
  isOnline = true
  await actions.addSelectedComment('Hello')
  // The second attempt succeeds and takes the notice of the first one away; otherwise it would go
  // on claiming that the comment is missing.
  expect(store.get().appNotice).toBeUndefined()
})

test('comments show only with their own ticket, which counts them', async () => {
  const replies: Record<string, ReturnType<typeof heldAnswer<Comment[]>>> = {
    t1: heldAnswer(),
    t2: heldAnswer(),
  }
  const refreshed = heldAnswer<Comment[]>()
  const { store, actions } = openShell(
    {
      listJiraComments: id => replies[id]!.answer,
      // Opening t2 starts a silent refresh from Jira, which fails here. The comments of t2 can
      // therefore come from listJiraComments alone.
      refreshJiraComments: id => (id === 't1' ? refreshed.answer : Promise.reject(new Error('Offline.'))),
      addJiraComment: async () => comments,
    },
    { tickets: [one, two], selectedTicketId: 't1' },
  )
  const stop = followSelection(store)
  // Both calls take the id of t1 before their first await, so they stay bound to t1 although t2 is
  // opened two lines further on.
  const refreshing = actions.refreshSelectedComments()
  const adding = actions.addSelectedComment('Hello')
  actions.openTicketDetail('t2')
  replies.t1!.give(comments)
  refreshed.give(comments)
  // Three answers for t1 arrive while t2 is selected: the list, the refresh and the added comment.
  // The list has no promise to wait for here, hence settled.
  await Promise.all([refreshing, adding, settled()])
  // None of the three may fill the panel, and the message about refreshed comments must not appear
  // under t2 either.
  expect(store.get()).toMatchObject({ comments: [], commentState: 'idle', commentMessage: undefined })
  // The count is written to the ticket's record without regard to the selection: one comment
  // arrived, so t1 gets 1 although its panel is not shown.
  expect(store.get().tickets[0]?.commentCount).toBe(1)

  // The failed refresh of t2 has already set the state back to idle, and the list that comes after
  // it must still be shown.
  replies.t2!.give(comments)
  await settled()
  expect(store.get().comments).toEqual(comments)
  stop()
})

test("opening a ticket reads its comments from Jira, and doesn't speak of it", async () => {
  const refreshed = heldAnswer<Comment[]>()
  const { store, actions } = openShell({ refreshJiraComments: () => refreshed.answer }, { tickets: [one] })
  const stop = followSelection(store)
  actions.openTicketDetail('t1')
  // The loading state is set before the first await, so it can be checked right after the
  // synchronous call.
  expect(store.get()).toMatchObject({ comments: [], commentState: 'loading' })
  refreshed.give(comments)
  await settled()
  // The count follows from the one comment received. The message stays undefined because this read
  // passes none, whereas refreshSelectedComments would report how many it refreshed.
  expect(store.get()).toMatchObject({
    tickets: [{ commentCount: 1 }],
    commentState: 'idle',
    commentMessage: undefined,
  })
  stop()
})

test('a page that loads late is kept, but not shown in place of the one selected since', async () => {
  const docs = ['d1', 'd2'].map(id => ({ id, spaceId: 'DOC' })) as DocSummary[]
  const replies: Record<string, ReturnType<typeof heldAnswer<ConfluenceDocument>>> = {
    d1: heldAnswer(),
    d2: heldAnswer(),
  }
  // The list holds just d1, so reading it again after d2 has failed drops d2 from the store.
  const { store, actions } = openShell(
    { getConfluenceDocument: id => replies[id]!.answer, listConfluenceDocs: async () => docs.slice(0, 1) },
    { docs },
  )
  // Both loads are under way before either answers, and d2 is the selected page from here on.
  const loading = [actions.selectDoc('d1'), actions.selectDoc('d2')]
  replies.d1!.give({ id: 'd1' } as ConfluenceDocument)
  await loading[0]
  // The answer for d1 must not end the loading state, which now belongs to d2, nor may d1 appear
  // under the selection of d2.
  expect(store.get().docState).toBe('loading')
  expect(selectedDocument(store.get())).toBeUndefined()
  replies.d2!.fail(new Error(''))
  await loading[1]
  expect(store.get()).toMatchObject({ docState: 'error', docMessage: 'Unable to load Confluence document.' })
  // The second page was deleted.
  expect(store.get().docs).toEqual([docs[0]])
  // Selecting d1 again must bring up its own document and leave the error of d2 behind.
  await actions.selectDoc('d1')
  expect(selectedDocument(store.get())?.id).toBe('d1')
})

test("a team that can't be read says why, and stays as it was once it had been read", async () => {
  const detail = { team: { id: 'core', jiraProjectId: 'pay' }, members: [{}] } as TeamDetail
  // The rejection is queued for the first call only; later calls fall back to returning the
  // detail.
  const getTeam = vi.fn(async () => detail).mockRejectedValueOnce(new Error('The disk is full.'))
  const { store } = openShell({ getTeam }, { projects: [{ id: 'pay' } as Project] })
  // The stop function is handed to the test runner, so following ends even if an expectation fails
  // before the last line.
  onTestFinished(followSelection(store))
  const read = async () => {
    // A copy of the team is set each time: the new object counts as a change, which makes the
    // follower read the detail again.
    store.set({ teams: [{ ...detail.team }] })
    await settled()
    const { activeTeamDetail, activeTeamFailure } = store.get()
    return [activeTeamDetail, activeTeamFailure]
  }
  expect(await read()).toEqual([undefined, 'The disk is full.'])
  // The second read succeeds, so the detail appears and the earlier reason is cleared.
  expect(await read()).toEqual([detail, undefined])
  getTeam.mockRejectedValueOnce(new Error('The disk is full.'))
  // The third read fails again, but a detail is held by now: it stays, and no reason is shown
  // beside it.
  expect(await read()).toEqual([detail, undefined])
})

test('a page that changes while it is read is read anew', async () => {
  // The same two objects serve as list entry and as document, so the date in the list can be
  // compared with the date of the copy that is held.
  const [old, fresh] = ['2027-03-05', '2027-03-06'].map(updatedAt => ({ id: 'd1', updatedAt }))
  const { store, actions } = openShell(
    { getConfluenceDocument: async () => fresh as ConfluenceDocument },
    { docs: [old as DocSummary], documentsById: { d1: old as ConfluenceDocument }, selectedDocId: 'd1' },
  )
  const stop = followSelection(store)
  actions.showView('docs')
  await settled()
  // List and held copy both say 2027-03-05, so nothing is read. A needless read would show,
  // because the bridge would have answered with fresh.
  expect(selectedDocument(store.get())).toBe(old)
  // Now the list says 2027-03-06 while the held copy is a day older, and that difference triggers
  // the new read.
  store.set({ docs: [fresh as DocSummary] })
  await settled()
  expect(selectedDocument(store.get())).toBe(fresh)
  stop()
})

test('the transitions of one ticket are never offered for another', async () => {
  const replies: Record<string, ReturnType<typeof heldAnswer<TicketEditMetadata>>> = {
    t1: heldAnswer(),
    t2: heldAnswer(),
  }
  const { store, actions } = openShell(
    { getJiraEditMetadata: id => replies[id]!.answer },
    { tickets: [one, two] },
  )
  const opening = [actions.openBoardMove(one), actions.openBoardMove(two, ['done'])]
  replies.t1!.give({ ticketId: 't1' } as TicketEditMetadata)
  await opening[0]
  // The answer for t1 comes after the move of t2 was opened. It is dropped, and the state stays at
  // loading until t2 has its own answer.
  expect(store.get()).toMatchObject({ boardMoveMetadata: undefined, boardMoveState: 'loading' })
  replies.t2!.give({ ticketId: 't2' } as TicketEditMetadata)
  await opening[1]
  expect(store.get()).toMatchObject({ boardMoveMetadata: { ticketId: 't2' }, boardMoveState: 'idle' })
})

test('a move stays open until Jira has answered, and tells how it went', async () => {
  const held = heldAnswer<Ticket>()
  const { store, actions } = openShell(
    { getJiraEditMetadata: async () => ({}) as TicketEditMetadata, updateJiraTicket: () => held.answer },
    { tickets: [one] },
  )
  await actions.openBoardMove(one)
  const moving = actions.applyBoardTransition('31')
  // Closing has no effect while the move is being saved; otherwise the failure below would have no
  // dialog to appear in.
  actions.closeBoardMove()
  expect(store.get()).toMatchObject({ boardMoveTicket: one, boardMoveState: 'saving' })
  held.fail(new Error('Transition is gone.'))
  // This promise resolves although Jira refused, unlike that of updateSelectedTicket: the failure
  // is told through the state alone.
  await moving
  expect(store.get()).toMatchObject({
    boardMoveTicket: one,
    boardMoveState: 'error',
    boardMoveMessage: 'Transition is gone.',
    boardMessage: { kind: 'error', text: 'Transition is gone.' },
  })
  // Once the move is no longer saving it can be closed, and the error on the board goes with it.
  actions.closeBoardMove()
  expect(store.get()).toMatchObject({ boardMoveTicket: undefined, boardMessage: undefined })
})

test('moved and created tickets join the selected board when it lists its tickets', async () => {
  // An empty issueIds means that the board does not list its tickets, so b2 must stay empty:
  // adding one id would make it look like a list of a single ticket.
  const boards = [
    { id: 'b1', projectId: 'p1', issueIds: ['t1'] },
    { id: 'b2', projectId: 'p1', issueIds: [] },
  ] as unknown as Board[]
  const { store, actions } = openShell(
    { getJiraEditMetadata: async () => ({}) as TicketEditMetadata, updateJiraTicket: async () => two },
    { tickets: [one, two], boards, selectedBoardId: 'b1', newTaskDialogOpen: true },
  )
  const listed = () => store.get().boards.map(({ issueIds }) => issueIds)
  await actions.openBoardMove(two)
  await actions.applyBoardTransition('31')
  expect(store.get().boardMessage).toEqual({ kind: 'success', text: 't2 moved in Jira.' })
  // The moved ticket t2 is appended to b1, the selected board, and b2 is left alone although it
  // has the same project.
  expect(listed()).toEqual([['t1', 't2'], []])

  actions.handleTicketCreated({ ...one, id: 't3' })
  // This ticket belongs to p2 while the board belongs to p1, so it is not added to b1, yet it is
  // still opened.
  actions.handleTicketCreated({ ...one, id: 'x1', projectId: 'p2' })
  expect(listed()).toEqual([['t1', 't2', 't3'], []])
  expect(store.get()).toMatchObject({ selectedTicketId: 'x1', newTaskDialogOpen: false })

  actions.selectBoard('b2')
  actions.handleTicketCreated({ ...one, id: 't4' })
  expect(listed()[1]).toEqual([])
})

test('a new ticket opens whatever space is shown, but in its own workspace only', async () => {
  const created = { ...one, id: 't3', key: 'OPS-3', projectId: 'p2' }
  const late = heldAnswer<Ticket>()
  // The first creation is answered at once, the second when the test says so.
  const answers = [Promise.resolve(created), late.answer]
  const projects = ['p1', 'p2'].map(id => ({ id, key: id })) as Project[]
  const { store, actions } = openShell(
    { createJiraTicket: () => answers.shift()! },
    { tickets: [one, two], projects },
  )
  const create = () =>
    actions.createTicket({ projectKey: 'OPS', issueTypeId: '1', title: 'New', description: '' })
  // The new ticket goes to the front of the list and opens, although its project p2 is not that of
  // the tickets already there.
  await create()
  expect(store.get()).toMatchObject({
    tickets: [created, one, two],
    selectedTicketId: 't3',
    ticketDrawerOpen: true,
  })
  const creating = create()
  // The workspace changes before the second answer arrives, so the created ticket must not slip
  // into the list of client, which is empty.
  await actions.handleSelectWorkspace('client')
  late.give(created)
  await creating
  expect(store.get().tickets).toEqual([])
})

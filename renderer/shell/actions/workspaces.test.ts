/*
 * Checks how the shell starts, switches, creates, imports and deletes workspaces, and how
 * preferences and notices behave around that. The bridge is stubbed and the starting workspace is
 * home, with client as the other one. Held answers freeze a switch or a read halfway, so the state
 * in between can be examined as well as the outcome.
 */
import { expect, test, vi } from 'vitest'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { defaultPreferences, type UserPreferences } from '../../../shared/workspaces/preferences'
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { heldAnswer, settled } from '../../foundation/testing/heldAnswer'
import { statusOf } from '../../model/testing/connections'
import { nameElsewhere, scopedTickets } from '../state/derive'
import { bootstrapOf, openShell } from '../testing/openShell'

const tickets = [
  { id: 't1', projectId: 'p1' },
  { id: 't2', projectId: 'p1' },
] as Ticket[]

test('starts with the workspace’s lists and its sync status', async () => {
  const { store, actions } = openShell(
    { listJiraTickets: async () => tickets, listGitLabProjects: () => Promise.reject(new Error('')) },
    { root: { status: 'loading' } },
  )
  await actions.boot()
  // The start can finish before the remaining reads do, so these are given time to end before the
  // state is checked.
  await settled()
  // Repositories that cannot be read leave an empty list and a notice, but the shell is ready all
  // the same. The selection falls on the first ticket of the list.
  expect(store.get()).toMatchObject({
    root: { status: 'ready', activeWorkspace: { id: 'home' } },
    tickets,
    gitlabProjects: [],
    appNotice: { kind: 'error', text: 'Unable to load the repositories.' },
    selectedTicketId: 't1',
    syncStatus: statusOf('up_to_date'),
  })
})

test.each([
  { message: 'The store is locked.', shown: 'The store is locked.' },
  { message: '', shown: 'Unable to start QuartzMill.' },
])('a start that fails says "$shown"', async ({ message, shown }) => {
  // Tickets, unlike repositories, are needed for the start: if they can't be read, an error takes
  // the place of the whole shell.
  const { store, actions } = openShell({ listJiraTickets: () => Promise.reject(new Error(message)) })
  await actions.boot()
  expect(store.get().root).toEqual({ status: 'error', message: shown })
})

test('a switch starts afresh with what belongs to the workspace and leaves the shell as it is', async () => {
  const { store, actions } = openShell(
    { listJiraTickets: async () => tickets },
    {
      tickets,
      selectedTicketId: 't2',
      ticketDrawerOpen: true,
      syncState: 'syncing',
      boardMoveTicket: tickets[0],
      boardMoveState: 'saving',
      activeView: 'board',
      agentRailOpen: true,
    },
  )
  const switching = actions.handleSelectWorkspace('client')
  // Set before the first await, so the switch is visible at once.
  expect(store.get().workspaceSwitchState).toBe('switching')
  await switching
  // Both workspaces answer with the same tickets, so t2 would still be a valid selection. That t1
  // is selected shows that the choice was made anew. The view and the agent rail belong to the
  // shell and survive.
  expect(store.get()).toMatchObject({
    root: { activeWorkspace: { id: 'client' } },
    workspaceSwitchState: 'idle',
    tickets,
    selectedTicketId: 't1',
    ticketDrawerOpen: false,
    syncState: 'idle',
    boardMoveTicket: undefined,
    boardMoveState: 'idle',
    activeView: 'board',
    agentRailOpen: true,
  })
})

test('a workspace appears together with its lists', async () => {
  const held = heldAnswer<Ticket[]>()
  const { store, actions } = openShell({ listJiraTickets: () => held.answer })
  const switching = actions.handleSelectWorkspace('client')
  await settled()
  // While the tickets are pending, home stays in place, so the name of one workspace never stands
  // above the tickets of another.
  expect(store.get().root).toMatchObject({ activeWorkspace: { id: 'home' } })
  held.give(tickets)
  await switching
  expect(store.get()).toMatchObject({ root: { activeWorkspace: { id: 'client' } }, tickets })
})

test('a large workspace opens with some of its tickets, and the others follow', async () => {
  // The dates fall with the index: t0 has 2000, t1 has 1999 and t599 has 1401. All have four
  // digits, so they sort correctly as strings.
  const many = Array.from({ length: 600 }, (_, index) => ({
    id: `t${index}`,
    projectId: 'p1',
    updatedAt: String(2000 - index),
  })) as Ticket[]
  // Its date lies between those of t0 and t1, which fixes where it must end up in the merged list.
  const elsewhere = { id: 'x', projectId: 'p2', updatedAt: '1999.5' } as Ticket
  const shown = heldAnswer<Ticket[]>()
  const others = heldAnswer<Ticket[]>()
  const { store, actions } = openShell({
    // Three reads are told apart: a limited one that answers at once, one for the space on show
    // and one for the rest.
    listJiraTickets: ({ limit, ofShownSpace } = {}) =>
      limit ? Promise.resolve(many.slice(0, limit)) : ofShownSpace ? shown.answer : others.answer,
  })
  await actions.handleSelectWorkspace('client')
  expect(store.get()).toMatchObject({ workspaceSwitchState: 'idle', ticketsToCome: true })
  // The stub cuts its 600 tickets at the limit it is given, so a length of 500 shows what limit
  // was asked for.
  expect(store.get().tickets).toHaveLength(500)
  // A ticket is changed while the others are still on their way. The full list given next still
  // holds its old record, which must not replace the newer one.
  const changed = { ...many[0]!, title: 'Changed meanwhile' }
  actions.replaceTickets('client', store.get().tickets.with(0, changed))

  shown.give(many)
  await settled()
  const scoped = scopedTickets(store.get())
  expect(scoped).toEqual([changed, ...many.slice(1)])
  others.give([elsewhere])
  await settled()
  // The late ticket is sorted in by date rather than appended: t0 with 2000, then 1999.5, then t1
  // with 1999.
  expect(store.get().tickets.slice(0, 3)).toEqual([changed, elsewhere, many[1]])
  expect(store.get().ticketsToCome).toBe(false)
})

test('what is missing of a workspace is told', async () => {
  const { store, actions } = openShell({
    // Just the read beyond the shown space fails. What has arrived stays, and ticketsToCome still
    // turns false, as nothing more will follow.
    listJiraTickets: ({ ofShownSpace } = {}) =>
      ofShownSpace ? Promise.resolve(tickets) : Promise.reject(new Error('The store is locked.')),
  })
  await actions.handleSelectWorkspace('client')
  await settled()
  expect(store.get()).toMatchObject({
    tickets,
    ticketsToCome: false,
    appNotice: { text: 'The store is locked.' },
  })
})

test('the shortcut goes round the workspaces, one switch at a time', async () => {
  const held = heldAnswer<Bootstrap>()
  const setActiveWorkspace = vi.fn((id: string) =>
    id === 'client' ? held.answer : Promise.resolve(bootstrapOf(id)),
  )
  const { store, actions } = openShell({ setActiveWorkspace })
  const first = actions.cycleWorkspace()
  // The first switch is still waiting for its answer, so this call returns without asking for
  // another. Otherwise the list of calls below would have three entries.
  await actions.cycleWorkspace()
  held.give(bootstrapOf('client'))
  await first
  // From client, the last one, the round leads back to home.
  await actions.cycleWorkspace()
  expect(setActiveWorkspace.mock.calls).toEqual([['client'], ['home']])

  // With a single workspace there is nowhere to go, so the number of calls stays at 2.
  store.set({
    root: { status: 'ready', ...bootstrapOf('home'), workspaces: bootstrapOf('home').workspaces.slice(0, 1) },
  })
  await actions.cycleWorkspace()
  expect(setActiveWorkspace).toHaveBeenCalledTimes(2)
})

test('failures of workspaces are told where they can be seen', async () => {
  const fail = () => Promise.reject(new Error(''))
  const { store, actions } = openShell(
    { createWorkspace: fail, deleteWorkspace: fail, setActiveWorkspace: fail },
    { settingsModalOpen: true },
  )
  await actions.handleCreateWorkspace('New')
  expect(store.get().appNotice?.text).toBe('Unable to create workspace.')
  await actions.handleDeleteWorkspace('client')
  // The settings are closed so that the notice is not hidden behind them, and it names the
  // workspace that could not be deleted.
  expect(store.get()).toMatchObject({
    settingsModalOpen: false,
    appNotice: { text: 'Unable to delete workspace.', workspaceId: 'client' },
  })
  await actions.handleSelectWorkspace('client')
  // After a failed switch the error replaces the whole shell, not just a notice. The three actions
  // resolve even so: their failures are told through the state.
  expect(store.get().root).toEqual({ status: 'error', message: 'Unable to switch workspace.' })
})

test('an import shows the new workspace in place of the settings, with its warnings until that is deleted, a closed file dialog changes nothing', async () => {
  const replies = [
    { imported: false },
    { imported: true, bootstrap: bootstrapOf('client'), warnings: ['Old bundle.', 'Reconnect.'] },
  ]
  const { store, actions } = openShell(
    { importWorkspace: async () => replies.shift()!, deleteWorkspace: async () => bootstrapOf('home') },
    { settingsModalOpen: true },
  )
  await actions.handleImportWorkspace()
  // The first reply stands for a file dialog that was closed: same workspace, settings still open.
  expect(store.get()).toMatchObject({ root: { activeWorkspace: { id: 'home' } }, settingsModalOpen: true })
  await actions.handleImportWorkspace()
  // The warnings follow the sentence about the import, joined by spaces into one text.
  expect(store.get()).toMatchObject({
    root: { activeWorkspace: { id: 'client' } },
    settingsModalOpen: false,
    appNotice: { kind: 'info', text: 'Workspace “client” was imported. Old bundle. Reconnect.' },
  })
  await actions.handleDeleteWorkspace('client')
  // The notice is about client and has no meaning once that is deleted.
  expect(store.get().appNotice).toBeUndefined()
})

test('a new workspace whose lists can’t be read shows none of the workspace before', async () => {
  const { store, actions } = openShell(
    {
      createWorkspace: async () => bootstrapOf('client'),
      listJiraTickets: () => Promise.reject(new Error('The store is locked.')),
    },
    { tickets },
  )
  await actions.handleCreateWorkspace('client')
  // The workspace exists by then, so it is shown although its tickets could not be read. Its list
  // is empty instead of keeping the tickets of home, and the reason appears in a notice.
  expect(store.get()).toMatchObject({
    root: { activeWorkspace: { id: 'client' } },
    tickets: [],
    appNotice: { text: 'The store is locked.' },
  })
})

test('a preference shows at once, and a late answer does not undo a newer choice', async () => {
  const theme = heldAnswer<UserPreferences>()
  const icon = heldAnswer<UserPreferences>()
  const { store, actions } = openShell({ setTheme: () => theme.answer, setAppIcon: () => icon.answer })
  const first = actions.handleWorkspaceThemeChange('glacier')
  const second = actions.handleAppIconChange('rose')
  // The answer holds a full set of preferences, with the default app icon in it. Taking it over
  // whole would undo the icon chosen in the meantime, so just the theme may be settled by it.
  theme.give({ ...defaultPreferences, theme: 'glacier' })
  await first
  expect(store.get().preferences).toMatchObject({ theme: 'glacier', appIcon: 'rose' })
  icon.fail(new Error(''))
  await second
  // A failed save does not take the choice back: rose stays on show, and the notice says that it
  // could not be changed.
  expect(store.get()).toMatchObject({
    preferences: { theme: 'glacier', appIcon: 'rose' },
    appNotice: { kind: 'error', text: 'Unable to change the app icon.' },
  })
})

test('a notice is named after its workspace while another one is shown, whenever it came', async () => {
  const { store, actions } = openShell()
  const tell = () => actions.tellNews('home', { kind: 'info', text: 'Draft page created.' })
  // The name is worked out from the current state at each call, not stored with the notice. The
  // same notice therefore gains a name when its workspace is left and loses it on the return.
  const name = () => nameElsewhere(store.get(), store.get().appNotice?.workspaceId)
  tell()
  expect(name()).toBeUndefined()
  await actions.handleSelectWorkspace('client')
  expect(name()).toBe('home')
  tell()
  expect(name()).toBe('home')
  await actions.handleSelectWorkspace('home')
  expect(name()).toBeUndefined()
})

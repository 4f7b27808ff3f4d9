/*
 * Checks how the Jira, GitLab and workspace syncs change the store, whether the page started them
 * or a progress event or status tells of them. The tests open a shell over a stubbed bridge, call
 * its actions and compare the state. Held answers fix the order in which results, events and
 * workspace switches arrive, since much of the behaviour depends on that order. Work that an
 * action starts without awaiting it, such as reading the lists after an event, is given time by
 * `settled` before the state is checked.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import type { DocSummary } from '../../../shared/confluence/confluence'
import type { QuartzMillBridge } from '../../../shared/contract'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { JiraSyncProgress, JiraSyncResult } from '../../../shared/jira/jiraSync'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import type { SyncFreshness, WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { followWhileSeen } from '../../foundation/followWhileSeen'
import { heldAnswer, settled } from '../../foundation/testing/heldAnswer'
import { connectionOf, statusOf } from '../../model/testing/connections'
import { shownConnections } from '../state/derive'
import { gatherJiraProgress } from '../sync/gatherProgress'
import { newestMessage } from '../sync/newestMessage'
import { bootstrapOf, openShell, stubBridge } from '../testing/openShell'

const ticket = { id: 't1', projectId: 'p1', status: {}, updatedAt: '' } as Ticket
const projects = [
  { id: 'p1', key: 'A', selected: true },
  { id: 'p2', key: 'B', selected: true },
] as Project[]

/**
 * It names one of the two projects, so a test can tell the project list from what a run synced. It
 * has no changedTicketIds, goneTicketIds or listsChanged, and hasChanges takes missing ids as
 * "anything may have changed".
 */
const result: JiraSyncResult = {
  connection: connectionOf('jira'),
  projectsSynced: 2,
  selectedProjects: [projects[0]!],
  statusesSynced: 3,
  sprintsSynced: 1,
  ticketsSynced: 1,
  pagesSynced: 1,
}
/**
 * The phase `complete` makes takeJiraProgress read the lists again, unless the page's own sync is
 * still running. There is no percent, which matters for tests that turn this into a `confluence`
 * event.
 */
const progress = { phase: 'complete', message: 'Done', pagesSynced: 1, ticketsSynced: 1 } as const
const gitlabProgress = {
  phase: 'complete',
  message: 'Done',
  projectsSynced: 1,
  commitsSynced: 1,
  linksCreated: 0,
} as const

test('"Sync now" fetches the first data of a new workspace before it looks for news', async () => {
  const asked: string[] = []
  const { store, actions } = openShell({
    syncJira: async () => {
      asked.push('syncJira')
      return result
    },
    syncNow: async () => {
      asked.push('syncNow')
      return statusOf('up_to_date')
    },
    listJiraProjects: async () => projects,
    listJiraTickets: async () => [ticket],
  })
  // The first call finds no data yet, so it runs the Jira sync and then still asks for news. The
  // second goes straight to the news, which gives one syncJira and two syncNow.
  await actions.syncNow()
  await actions.syncNow()
  expect(asked).toEqual(['syncJira', 'syncNow', 'syncNow'])
  expect(store.get()).toMatchObject({ tickets: [ticket], syncMessage: 'Workspace sync is up to date.' })
})

test('a first sync that fails is not talked over by "Sync now"', async () => {
  // runJiraSync returns false here, and syncNow then leaves before it asks the bridge for news.
  // Going on would write "Checking sync freshness..." over the reason.
  const { store, actions } = openShell({ syncJira: () => Promise.reject(new Error('No route to Jira.')) })
  await actions.syncNow()
  expect(store.get()).toMatchObject({
    syncState: 'error',
    syncMessage: 'No route to Jira.',
    syncNowRunning: false,
  })
})

test('ticks of projects come from the project list, not from what one run synced', async () => {
  const { store, actions } = openShell({
    syncJira: async () => result,
    listJiraProjects: async () => projects,
    listJiraTickets: async () => [ticket],
  })
  await actions.runJiraSync({ projectIds: ['p1'] })
  expect(store.get().projects).toEqual(projects)

  // Emptied, so that the projects can come back only by being read again after the event.
  store.set({ projects: [] })
  actions.takeJiraProgress(progress)
  await settled()
  expect(store.get().projects).toEqual(projects)
})

test('a sync reads its lists once, from its own answer', async () => {
  const held = heldAnswer<JiraSyncResult>()
  const listJiraTickets = vi.fn(async () => [ticket])
  const { store, actions } = openShell({ syncJira: () => held.answer, listJiraTickets })
  const run = actions.runJiraSync()
  // This arrives while syncState is still `syncing`, so takeJiraProgress shows the progress and
  // reads nothing. The lists are read when the run has its own answer; otherwise listJiraTickets
  // would be called twice.
  actions.takeJiraProgress(progress)
  held.give(result)
  await run
  expect(listJiraTickets).toHaveBeenCalledTimes(1)
  expect(store.get()).toMatchObject({
    syncState: 'idle',
    syncMessage: 'Synced 1 tasks, 1 sprints, and 3 statuses from 1 projects.',
    selectedTicketId: 't1',
  })
})

test('answers and events of a workspace that is no longer shown are dropped', async () => {
  const jira = heldAnswer<JiraSyncResult>()
  const now = heldAnswer<WorkspaceSyncStatus>()
  // getSyncStatus never answers, so no status that is read on the way can change the state that is
  // compared at the end.
  const { store, actions } = openShell(
    { syncJira: () => jira.answer, syncNow: () => now.answer, getSyncStatus: () => new Promise(() => {}) },
    { projects },
  )
  const runs = [actions.runJiraSync(), actions.syncNow()]
  await actions.handleSelectWorkspace('client')
  const shown = store.get()
  jira.give(result)
  now.give(statusOf('up_to_date'))
  await Promise.all(runs)
  actions.takeSyncStatus(statusOf('needs_attention'))
  await settled()
  expect(store.get()).toEqual(shown)
})

test('what is read after an answer is never the list of a client who is shown by then', async () => {
  const jira = heldAnswer<JiraSyncResult>()
  const page = heldAnswer<never>()
  const theirs = heldAnswer<never[]>()
  const { store, actions } = openShell({
    syncJira: () => jira.answer,
    getConfluenceDocument: () => page.answer,
    listJiraTickets: () => theirs.answer,
    listConfluenceDocs: () => theirs.answer,
  })
  store.bridge.inWorkspace = () => stubBridge({ listJiraTickets: async () => [ticket] })
  const runs = [actions.runJiraSync(), actions.selectDoc('deleted')]
  await actions.handleSelectWorkspace('client')
  jira.give(result)
  page.fail(new Error('Deleted.'))
  await settled()
  // Home is shown again before the lists answer. A check made only at that point would find the
  // workspace that the run began in and let the client's tickets in, so runJiraSync also checks
  // before it reads.
  await actions.handleSelectWorkspace('home')
  theirs.give([{ id: 'theirs', spaceId: 'DOC' } as never])
  await Promise.all(runs)
  expect(store.get()).toMatchObject({ tickets: [ticket], docs: [] })
})

test('each failed sync is told with its own reason', async () => {
  const { store, actions } = openShell({ syncJira: () => Promise.reject(new Error('Refused')) })
  await actions.runJiraSync()
  // A Confluence event doesn't make up for a Jira failure: while syncState is `error` and no "Sync
  // now" runs, takeJiraProgress drops it, so "Refused" is still the newest message.
  actions.takeJiraProgress({ ...progress, phase: 'confluence', message: 'Reading Confluence pages · 1' })
  expect(newestMessage(store.get(), 'Away')).toBe('Refused')
  // An event of Jira's own phases is taken, and its text replaces the failure in syncMessage.
  actions.takeJiraProgress({ ...progress, phase: 'tickets', message: 'Syncing A page 1' })
  expect(newestMessage(store.get(), 'Away')).toBe('Away')
})

test("pages that are read at the same time don't take the place of what Jira's own sync counts", async () => {
  // The answer never comes, which keeps syncState at `syncing` for the whole test.
  const { store, actions } = openShell({ syncJira: () => new Promise(() => {}) })
  void actions.runJiraSync()
  const own = { ...progress, phase: 'tickets', message: 'Syncing A page 1', percent: 20 } as const
  actions.takeJiraProgress(own)
  // Without a percent this counts as pages that are read by themselves, and it is dropped while
  // Jira syncs. The progress with 20 percent stays.
  actions.takeJiraProgress({ ...progress, phase: 'confluence', message: 'Reading Confluence pages · 1' })
  expect(store.get().syncProgress).toEqual(own)
})

test('a sync that is refused since another one runs is no failure, and a new token clears one', async () => {
  const syncJira = vi
    .fn()
    .mockRejectedValueOnce(new Error('A Jira sync is already running for this workspace.'))
  const { store, actions } = openShell({ syncJira })
  await actions.runJiraSync()
  expect(store.get().syncState).toBe('idle')
  // Unlike the refusal before it, this text doesn't end with the known "already running" message,
  // so the run ends as `error` and the connection shows the failure.
  syncJira.mockRejectedValueOnce(new Error('Refused'))
  await actions.runJiraSync()
  const failing = () => shownConnections(store.get()).flatMap(({ syncFailure }) => syncFailure ?? [])
  expect(failing()).toEqual(['Refused'])
  await actions.handleProviderConnected('jira', connectionOf('jira'))
  expect(failing()).toEqual([])
})

describe('what a sync changed is read ticket by ticket', () => {
  const listed = (id: string, updatedAt: string) => ({ ...ticket, id, updatedAt })
  // Newest first, by updatedAt. The tests below rely on this order when a changed ticket moves up.
  const tickets = [listed('t3', '3'), listed('t2', '2'), listed('t1', '1')]
  const told = { ...progress, changedTicketIds: ['t1'], goneTicketIds: ['t2'], listsChanged: false }

  test('and nothing for one that brought nothing, but when it was', async () => {
    const synced = { ...connectionOf('jira'), lastSyncedAt: '2026-03-10T09:00:00.000Z' }
    // Both mocks are there to prove that they aren't called. Empty id lists together with
    // listsChanged false make hasChanges false, so takeChanges rereads the connections alone, and
    // that brings the new sync time.
    const bridge = { listJiraTickets: vi.fn(), listTeams: vi.fn(), listConnections: async () => [synced] }
    const { store, actions } = openShell(bridge, { tickets })
    actions.takeJiraProgress({ ...told, changedTicketIds: [], goneTicketIds: [] })
    await settled()
    expect(store.get()).toMatchObject({ tickets, root: { connections: [synced] } })
    expect([...bridge.listJiraTickets.mock.calls, ...bridge.listTeams.mock.calls]).toEqual([])
  })

  test('while one that somebody saves meanwhile stays, and all others are the very same', async () => {
    const answers = [heldAnswer<Ticket[]>(), heldAnswer<Ticket[]>()]
    // The mock records a call before it runs this function, so the length is already 1 at the
    // first call and index 0 gives the first answer.
    const listJiraTickets = vi.fn(() => answers[listJiraTickets.mock.calls.length - 1]!.answer)
    const { store, actions } = openShell({ listJiraTickets }, { tickets })
    actions.takeJiraProgress(told)
    answers[0]!.give([listed('t1', '4')])
    await settled()
    // The gone ticket t2 is removed without being read, and t3 isn't asked for. With time 4, t1
    // now stands before t3 with time 3.
    expect(listJiraTickets.mock.calls).toEqual([[{ ids: ['t1'] }]])
    expect(store.get().tickets).toEqual([listed('t1', '4'), listed('t3', '3')])
    // The same object and not an equal copy: a ticket that the sync didn't touch keeps its
    // identity.
    expect(store.get().tickets[1]).toBe(tickets[0])

    actions.takeJiraProgress(told)
    await settled()
    // Saved with time 6 while the read is under way. The answer brings time 5, which is older, so
    // it must not replace what was saved.
    const saved = listed('t1', '6')
    store.set({ tickets: [saved] })
    answers[1]!.give([listed('t1', '5')])
    await settled()
    expect(store.get().tickets).toEqual([saved])
  })

  test('once all tickets are listed: one that was deleted meanwhile stays away', async () => {
    const others = heldAnswer<Ticket[]>()
    // A call with a limit gets the first ticket at once; the call for all tickets waits until the
    // test gives it.
    const listJiraTickets: QuartzMillBridge['listJiraTickets'] = ({ limit } = {}) =>
      limit ? Promise.resolve([listed('t3', '3')]) : others.answer
    const { store, actions } = openShell({ listJiraTickets })
    await actions.handleSelectWorkspace('client')
    actions.takeJiraProgress({ ...told, changedTicketIds: [] })
    await settled()
    // The full list was read before the deletion was known and still holds t2. takeChanges waits
    // for it through untilListed and only then removes t2; in the other order t2 would come back.
    others.give([listed('t2', '2'), listed('t1', '1')])
    await settled()
    expect(store.get().tickets.map(({ id }) => id)).toEqual(['t3', 't1'])
  })

  test('until something was missed: then all are', async () => {
    const listJiraTickets = vi.fn().mockRejectedValueOnce(new Error('Away')).mockResolvedValue([])
    const { actions } = openShell({ listJiraTickets }, { tickets })
    // The first read fails and leaves isBehindJira true. The second therefore asks without ids,
    // for all tickets, and clears the mark when it succeeds. The third can ask for t1 alone again.
    for (let sync = 0; sync < 3; sync += 1) {
      actions.takeJiraProgress(told)
      await settled()
    }
    expect(listJiraTickets.mock.calls).toEqual([[{ ids: ['t1'] }], [], [{ ids: ['t1'] }]])
  })

  test('and all are where another sync ends just before the one that was asked for begins', async () => {
    const held = heldAnswer<JiraSyncResult>()
    const listJiraTickets = vi.fn(async () => tickets)
    const { actions } = openShell({ syncJira: () => held.answer, listJiraTickets }, { tickets })
    // A percent below 100 tells runJiraSync that another sync is under way, here 8, so it marks
    // the lists as behind when it starts.
    actions.takeJiraProgress({ ...progress, phase: 'changelog', percent: 8 })
    const run = actions.runJiraSync()
    actions.takeJiraProgress(told)
    // The run's own answer names no change, yet the other sync changed t1. Because of the mark,
    // readChanges ignores these empty ids and reads all tickets once.
    held.give({ ...result, changedTicketIds: [], goneTicketIds: [] })
    await run
    expect(listJiraTickets.mock.calls).toEqual([[]])
  })

  test.each([
    ['any', 1],
    ['all', 2],
  ])('or the workspace could not be opened with %s tickets', async (_, failingCall) => {
    let calls = 0
    const listJiraTickets: QuartzMillBridge['listJiraTickets'] = async ({ limit } = {}) => {
      // The table's number picks the call that fails: in one case the first, in the other the
      // second. Later calls work again.
      calls += 1
      if (calls === failingCall) throw new Error('Away')
      return limit ? tickets.slice(0, 1) : tickets
    }
    const { store, actions } = openShell({
      listJiraTickets,
      deleteWorkspace: async () => bootstrapOf('client'),
    })
    await actions.handleDeleteWorkspace('home')
    await settled()
    // The event names no change, so takeChanges would read no tickets unless the lists were marked
    // as behind. Finding them all afterwards shows that the failed opening left that mark.
    actions.takeJiraProgress({ ...told, changedTicketIds: [], goneTicketIds: [] })
    await settled()
    expect(store.get().tickets).toEqual(tickets)
  })
})

test('while nobody sees the page nothing is read, and then once for all that came meanwhile', async () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'hidden' })
  vi.stubGlobal('document', page)
  // Undone even when the test fails, so that no later test runs with a hidden page.
  onTestFinished(() => void vi.unstubAllGlobals())
  const listJiraTickets = vi.fn(async () => [ticket])
  const { store, actions } = openShell({ listJiraTickets })
  let tell: (news: JiraSyncProgress) => void = () => {}
  // Hands the listener out as `tell`, through which the test sends its events.
  const subscribe = (listener: typeof tell) => {
    tell = listener
    return () => {}
  }
  const end = followWhileSeen(subscribe, actions.takeJiraProgress, { gather: gatherJiraProgress })
  const before = store.get()
  tell({ ...progress, changedTicketIds: ['t1', 't2'], goneTicketIds: [] })
  tell({ ...progress, phase: 'projects' })
  // t2 changed in the first event and is gone in this one. Gathered together, t1 and t3 are left
  // to read and t2 isn't asked for, and the `projects` event in between loses nothing.
  tell({ ...progress, changedTicketIds: ['t3'], goneTicketIds: ['t2'] })
  await settled()
  expect([store.get(), listJiraTickets.mock.calls]).toEqual([before, []])
  page.visibilityState = 'visible'
  page.dispatchEvent(new Event('visibilitychange'))
  await settled()
  expect(listJiraTickets.mock.calls).toEqual([[{ ids: ['t1', 't3'] }]])
  expect(store.get().tickets).toEqual([ticket])
  end()
})

test('a failed "Sync now" puts back the freshness shown before, unless newer news came', async () => {
  // The stub reads this variable at each call, so assigning a new held answer gives the next "Sync
  // now" its own.
  let held = heldAnswer<WorkspaceSyncStatus>()
  const { store, actions } = openShell(
    { syncNow: () => held.answer },
    { projects, syncStatus: statusOf('changes_available') },
  )
  const first = actions.syncNow()
  expect(store.get().syncStatus?.freshness).toBe('checking')
  held.fail(new Error('Offline'))
  await first
  expect(store.get()).toMatchObject({
    syncStatus: { freshness: 'changes_available' },
    syncMessage: 'Offline',
    syncNowRunning: false,
  })

  held = heldAnswer()
  const second = actions.syncNow()
  // This replaces the `checking` status that syncNow put in the store. When the call fails,
  // syncNow restores the earlier status only if its own object is still there, so the newer one
  // stays.
  actions.takeSyncStatus(statusOf('needs_attention'))
  held.fail(new Error('Offline'))
  await second
  expect(store.get().syncStatus?.freshness).toBe('needs_attention')

  held = heldAnswer()
  const third = actions.syncNow()
  // The failed runs before left syncState at `error`; a "Sync now" that succeeds sets it to
  // `idle`.
  held.give(statusOf('up_to_date'))
  await third
  expect(store.get().syncState).toBe('idle')
})

test('a "Sync now" that finds another sync at work tells of it until that has ended', async () => {
  const { store, actions } = openShell({ syncNow: async () => statusOf('syncing') }, { projects })
  await actions.syncNow()
  expect(store.get().syncMessage).toBe('Workspace sync is running.')
  actions.takeSyncStatus(statusOf('up_to_date'))
  expect(store.get().syncMessage).toBe('Workspace sync is up to date.')
})

test('a "Sync now" that was stopped claims nothing about the workspace', async () => {
  const held = heldAnswer<WorkspaceSyncStatus>()
  const cancel = async () => ({ cancelled: true })
  const { store, actions } = openShell(
    { syncNow: () => held.answer, cancelJiraSync: cancel, cancelGitLabSync: cancel },
    { projects },
  )
  const run = actions.syncNow()
  // cancelSync counts a stop. The run remembered the count from before its request, so it sees 1
  // instead of 0 and tells "Sync stopped." although the answer says `up_to_date`.
  await actions.cancelSync()
  held.give(statusOf('up_to_date'))
  await run
  expect(store.get().syncMessage).toBe('Sync stopped.')
})

test('a failed sync counts until a check finds everything here, and its service as failing until then', async () => {
  const { store, actions } = openShell({ syncJira: () => Promise.reject(new Error('Offline')) })
  const jira = (freshness: SyncFreshness['freshness'], lastCheckedAt: string) =>
    statusOf(freshness, { providers: [{ providerId: 'jira', freshness, lastCheckedAt } as SyncFreshness] })
  const failing = () => shownConnections(store.get()).filter(({ syncFails }) => syncFails).length
  actions.takeSyncStatus(jira('up_to_date', '2026-03-10T08:00:00.000Z'))
  await actions.runJiraSync()
  // The same check time as before the failure proves nothing new, so the failure stays. The check
  // a minute later does count, and clears both the message and the failing service.
  actions.takeSyncStatus(jira('up_to_date', '2026-03-10T08:00:00.000Z'))
  expect([store.get().syncMessage, failing()]).toEqual(['Offline', 1])
  actions.takeSyncStatus(jira('up_to_date', '2026-03-10T08:01:00.000Z'))
  expect([store.get().syncMessage, failing()]).toEqual([undefined, 0])
  actions.takeSyncStatus(jira('needs_attention', '2026-03-10T08:02:00.000Z'))
  expect(failing()).toBe(1)
})

test('a newer Confluence time reads the pages again, and when the connection was synced', async () => {
  const docs = [{ id: 'd1', spaceId: 'DOC' }] as DocSummary[]
  const listConfluenceDocs = vi.fn(async () => docs)
  const synced = { ...connectionOf('confluence'), lastSyncedAt: '2026-03-10T09:00:00.000Z' }
  const { store, actions } = openShell({ listConfluenceDocs, listConnections: async () => [synced] })
  const syncedAt = (lastSyncedAt?: string) =>
    statusOf('up_to_date', { providers: [{ providerId: 'confluence', lastSyncedAt } as SyncFreshness] })

  // The first status just sets the time to compare with, and the second repeats it, so neither
  // reads the pages. The step from 08:00 to 09:00 does.
  actions.takeSyncStatus(syncedAt('2026-03-10T08:00:00.000Z'))
  actions.takeSyncStatus(syncedAt('2026-03-10T08:00:00.000Z'))
  expect(listConfluenceDocs).not.toHaveBeenCalled()
  actions.takeSyncStatus(syncedAt('2026-03-10T09:00:00.000Z'))
  await settled()
  expect(store.get()).toMatchObject({ docs, selectedDocId: 'd1', root: { connections: [synced] } })
})

test('the rail stops whatever runs, each banner only its own sync', async () => {
  const stopped: string[] = []
  // Only GitLab says that it had something to stop. A cancel that stopped nothing writes no
  // message, so syncMessage stays undefined.
  const stop = (name: string) => async () => {
    stopped.push(name)
    return { cancelled: name === 'gitlab' }
  }
  const { store, actions } = openShell({ cancelJiraSync: stop('jira'), cancelGitLabSync: stop('gitlab') })
  await actions.cancelJiraSyncRun()
  await actions.cancelGitLabSyncRun()
  await actions.cancelSync()
  expect(stopped).toEqual(['jira', 'gitlab', 'jira', 'gitlab'])
  expect(store.get()).toMatchObject({
    syncMessage: undefined,
    gitlabSyncMessage: 'Cancelling after the current GitLab project finishes.',
  })
})

test('a second GitLab sync is refused, and a failed one can be dismissed', async () => {
  const held = heldAnswer<never>()
  const { store, actions } = openShell({ syncGitLab: () => held.answer })
  const run = actions.syncGitLab()
  // This returns at once without calling the bridge, since gitlabSyncState is already `syncing`.
  // The first run goes on and later replaces the message with its own end.
  await actions.syncGitLab()
  expect(store.get().gitlabSyncMessage).toBe('GitLab sync is already running.')
  held.fail(new Error("Error invoking remote method 'gitlab:sync': Error: Token expired."))
  await run
  expect(store.get()).toMatchObject({ gitlabSyncState: 'error', gitlabSyncMessage: 'Token expired.' })
  actions.dismissGitLabFailure()
  expect(store.get()).toMatchObject({ gitlabSyncState: 'idle', gitlabSyncMessage: undefined })
})

test('only a sync\'s own failure stands behind "GitLab sync failed"', async () => {
  const syncGitLab = vi.fn().mockRejectedValue(new Error('Token expired.'))
  const { store, actions } = openShell({ syncGitLab, refreshGitLabProjects: async () => [] })
  const told = () => [store.get().gitlabSyncState, store.get().gitlabSyncMessage]
  await actions.syncGitLab()
  // This refresh succeeds, but its "Loaded 0 GitLab projects." is held back while gitlabSyncState
  // is `error`; otherwise that text would stand as the reason for the failed sync.
  await actions.refreshGitLabProjects()
  expect(told()).toEqual(['error', 'Token expired.'])
  // Another run has begun by itself.
  actions.takeGitLabProgress({ ...gitlabProgress, phase: 'projects', message: 'Refreshing GitLab projects' })
  expect(told()).toEqual(['idle', 'Refreshing GitLab projects'])
  const running = 'A GitLab sync is already running for this workspace.'
  // A refusal because another sync runs is told as a message but leaves the state `idle`, since
  // the other run brings the same data.
  syncGitLab.mockRejectedValue(new Error(running))
  await actions.syncGitLab()
  expect(told()).toEqual(['idle', running])
})

test('a connection that a sync in the background used is shown as synced', async () => {
  const synced = { ...connectionOf('gitlab'), lastSyncedAt: '2026-03-10T09:00:00.000Z' }
  const { store, actions } = openShell({
    bootstrap: async () => bootstrapOf('home', { connections: [synced] }),
  })
  // The page started no GitLab sync, so the `complete` event itself makes it read the setup again,
  // and the new sync time comes with that.
  actions.takeGitLabProgress(gitlabProgress)
  await settled()
  expect(store.get().root).toMatchObject({ connections: [synced] })
})

/*
 * Checks what connecting, disconnecting and choosing projects leave in the store, with a stubbed
 * bridge behind it. Lists the bridge answers with stand for the back end, and what must survive is
 * put into the store beforehand.
 */
import { expect, test } from 'vitest'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { heldAnswer, settled } from '../../foundation/testing/heldAnswer'
import { connectionOf } from '../../model/testing/connections'
import { openShell } from '../testing/openShell'

const tickets = [{ id: 't1', projectId: 'p1' }] as Ticket[]

test('connecting Jira reads connections and lists again, and touches nothing that runs', async () => {
  const connections = [connectionOf('jira'), connectionOf('confluence')]
  // Nothing here is in the state 'error', the only sync state that a new connection resets.
  const running = {
    gitlabSyncState: 'syncing',
    gitlabSyncMessage: 'Reading commits',
    docMessage: 'Loaded',
    codeOpenRequest: { tab: 'commits', nonce: 1 },
  } as const
  const { store, actions } = openShell(
    { listConnections: async () => connections, listJiraTickets: async () => tickets },
    running,
  )
  // An id that the store doesn't know makes this a first connection. A renewed one would return
  // before the lists are read.
  await actions.handleProviderConnected('jira', { ...connectionOf('jira'), id: 'new' })
  expect(store.get()).toMatchObject({
    ...running,
    tickets,
    root: { connections },
    syncMessage: 'Jira connected. Run sync to load projects and tasks.',
  })
})

test('after a disconnect nothing of the provider is left on the page', async () => {
  const { store, actions } = openShell(
    { disconnectJira: async () => [], listConnections: async () => [] },
    { tickets, documentsById: { d1: {} as never } },
  )
  await actions.disconnectJira()
  expect(store.get()).toMatchObject({ tickets: [], root: { connections: [] } })
  expect(store.get().documentsById).toEqual({})
})

test('a wizard that ends after a switch does not lend its connection to the other workspace', async () => {
  const { store, actions } = openShell()
  const before = store.get()
  await actions.handleProviderConnected('gitlab', connectionOf('gitlab', 'client'))
  // The very same object, so nothing was set at all, not even to equal values.
  expect(store.get()).toBe(before)
})

test('quick ticks build on one another, not on the last answer', async () => {
  const all = ['p1', 'p2', 'p3'].map(id => ({ id, key: id })) as Project[]
  const held = [heldAnswer<Project[]>(), heldAnswer<Project[]>()]
  const asked: string[][] = []
  const { store, actions } = openShell(
    {
      setSelectedJiraProjects: ids => {
        asked.push(ids)
        return held[asked.length - 1]!.answer
      },
    },
    { projects: all },
  )
  const ticks = [actions.toggleProject('p1'), actions.toggleProject('p2')]
  // The second request already contains p1, although the first hasn't been answered.
  expect(asked).toEqual([['p1'], ['p1', 'p2']])
  // The first answer has only p1 selected. It comes after p2 was ticked and must not undo that.
  for (const [index, { give }] of held.entries())
    give(all.map(project => ({ ...project, selected: asked[index]!.includes(project.id) })))
  await Promise.all(ticks)
  await settled()
  expect(store.get().projects.filter(({ selected }) => selected)).toHaveLength(2)
  // Once the last answer is in, the projects speak for themselves and the intended choice is
  // dropped.
  expect(store.get().intendedProjectIds).toBeUndefined()
})

/*
 * Runs shell actions against a store whose bridge calls are replaced by stubs, then reads the
 * state they leave behind. The first argument of openShell replaces bridge calls and the second
 * fills the state at the start. Where the order of answers matters, heldAnswer keeps a call
 * pending until the test gives its result. Every test opens a shell of its own, so no state passes
 * from one to the next.
 */
import { expect, test, vi } from 'vitest'
import type { BrainstormSession } from '../../../shared/assistant/brainstorm'
import type { GitCommit } from '../../../shared/gitlab/gitlabCommits'
import type { Project } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { defaultPreferences } from '../../../shared/workspaces/preferences'
import { heldAnswer } from '../../foundation/testing/heldAnswer'
import { openShell } from '../testing/openShell'

/**
 * A rocket takes two UTF-16 units, so this title has 300 and exceeds both the 120 of a session
 * title and the 200 of a resource label.
 */
const ticket = { id: 't1', key: 'QM-12', projectId: 'p1', title: '🚀'.repeat(150) } as Ticket

test('asking about a ticket leaves the question to the user, a risk card sends it', () => {
  const { store, actions } = openShell()
  actions.handleAskAboutTicket(ticket)
  const first = store.get().agentAskRequest
  expect(store.get().agentRailOpen).toBe(true)
  expect(first).toMatchObject({
    prompt:
      "What's the real status of QM-12? Check its history, comments, and linked commits/merge requests.",
    scope: { type: 'ticket', ticketId: 't1' },
    scopeLabel: 'Ticket · QM-12',
    focusTicketKey: 'QM-12',
  })
  expect(first?.send).toBeFalsy()
  // The same question asked twice must still count as two requests, which only the nonce can show.
  actions.handleAskAboutTicket(ticket)
  expect(store.get().agentAskRequest?.nonce).not.toBe(first?.nonce)

  actions.askAboutAnalytics({ prompt: 'Why?' }, 'p1')
  expect(store.get().agentAskRequest).toMatchObject({
    send: true,
    scope: { type: 'space', projectId: 'p1' },
    scopeLabel: 'Space drill-in',
  })
})

test('a cited key opens its ticket in any letter case, also one that was mirrored a moment ago', async () => {
  // The stub answers with a copy of this array, so a ticket pushed later turns up in the next
  // reading while the store still lacks it.
  const listed = [ticket]
  const { store, actions } = openShell({ listJiraTickets: async () => [...listed] }, { tickets: [ticket] })
  await actions.openTicketKey('QM-99')
  expect(store.get()).toMatchObject({
    ticketDrawerOpen: false,
    appNotice: { text: 'No ticket QM-99 was found in this workspace.' },
  })
  // Not awaited on purpose: the ticket is already in the store, so the drawer must open before the
  // action first waits for anything. The notice about QM-99 has to go in the same step.
  void actions.openTicketKey('qm-12')
  expect(store.get()).toMatchObject({
    selectedTicketId: 't1',
    ticketDrawerOpen: true,
    appNotice: undefined,
  })
  // Now the back end lists QM-13 but the state does not, which forces the action to read the list
  // again before it can find the ticket.
  listed.push({ ...ticket, id: 't2', key: 'QM-13' })
  await actions.openTicketKey('QM-13')
  expect(store.get().selectedTicketId).toBe('t2')
})

test("a cited ticket that can't be looked for is not told to be missing", async () => {
  const { store, actions } = openShell({ listJiraTickets: () => Promise.reject(new Error('')) })
  await actions.openTicketKey('QM-99')
  expect(store.get().appNotice).toMatchObject({ kind: 'error', text: 'Unable to look for ticket QM-99.' })
})

test('a person leads to the space where most of their tickets are, and to one that is open', async () => {
  // The display name equals the lower-case id here, so "Ines" below matches by id and not by name.
  const of = (id: string, projectId: string, category: 'done' | 'todo', person = 'ines') =>
    ({ id, projectId, status: { category }, assignee: { id: person, displayName: person } }) as Ticket
  const tickets = [
    of('other', 'p1', 'todo', 'bo'),
    of('one', 'p2', 'todo'),
    of('closed', 'p3', 'done'),
    of('open', 'p3', 'todo'),
  ]
  const projects = ['p1', 'p2', 'p3'].map(id => ({ id, key: id, selected: true }) as Project)
  const preferences = { ...defaultPreferences, activeJiraSpaceId: 'p1' }
  const { store, actions } = openShell({}, { tickets, projects, preferences })
  // The active space p1 holds only a ticket of bo, so the search widens to all tickets. There p2
  // has one of ines and p3 has two, so p3 wins; its first ticket is done, which leaves "open" as
  // the one to select.
  actions.openTasksByAssignee({ id: 'ines', displayName: 'Ines' })
  expect(store.get()).toMatchObject({
    activeView: 'backlog',
    backlogPerson: { id: 'ines' },
    selectedTicketId: 'open',
    preferences: { activeJiraSpaceId: 'p3' },
  })
  actions.openTasksByAssignee({ id: 'nobody', displayName: 'Nobody' })
  expect(store.get().appNotice?.text).toBe('No ticket of Nobody was found in this workspace.')
})

test('the inspected commit keeps only its own links and goes with its tab', async () => {
  const links = { a: heldAnswer<never>(), b: heldAnswer<never>() }
  const { store, actions } = openShell(
    {
      // Links are held per commit, so the test can answer them in any order it likes.
      getCommitLinkedItems: id => links[id as 'a' | 'b'].answer,
      searchGitLabCommits: async () => [{ sha: 'a1b2c3' }] as GitCommit[],
    },
    { tickets: [ticket], selectedTicketId: 't1', ticketDrawerOpen: true },
  )
  // With "loading" the action asks for links; with "idle" it only replaces the inspection.
  const inspect = (id: string, diffState: 'loading' | 'idle' = 'loading') =>
    actions.handleCommitInspect({ commit: { id } as GitCommit, diff: [], diffState })
  // The stub returns a1b2c3 whatever it is asked. As b1b2 is not the start of that sha, the result
  // counts as nothing found and the current screen and drawer stay.
  await actions.openCommitSha('b1b2')
  expect(store.get()).toMatchObject({
    activeView: 'dashboard',
    ticketDrawerOpen: true,
    appNotice: { text: 'No commit b1b2 was found in this workspace.' },
  })
  await actions.openCommitSha('a1b2')
  expect(store.get()).toMatchObject({
    activeView: 'code',
    ticketDrawerOpen: false,
    activeCodeTab: 'commits',
    codeOpenRequest: { tab: 'commits', search: 'a1b2' },
  })
  // Both are started before either is answered, so b is the shown commit when the links of a
  // arrive, and those must be dropped.
  const inspections = [inspect('a'), inspect('b')]
  links.a.give({ tickets: [ticket], mergeRequests: [] } as never)
  await inspections[0]
  expect(store.get().commitLinkedItems).toBeUndefined()
  links.b.give({ tickets: [], mergeRequests: [] } as never)
  await inspections[1]
  // This is the second call for the same commit, with its diff loaded. It must not empty the links
  // that b has just received.
  await inspect('b', 'idle')
  expect(store.get().commitLinkedItems).toEqual({ tickets: [], mergeRequests: [] })

  actions.navigate('board')
  expect(store.get()).toMatchObject({
    commitInspector: undefined,
    codeOpenRequest: undefined,
    activeCodeTab: 'repositories',
  })
})

test('a brainstorm from a long title fits the limits and opens', async () => {
  const createBrainstormSession = vi.fn(async () => ({ id: 's1' }) as BrainstormSession)
  const addBrainstormResource = vi.fn(async () => ({}) as never)
  const { store, actions } = openShell(
    { createBrainstormSession, addBrainstormResource },
    { tickets: [ticket], selectedTicketId: 't1', ticketDrawerOpen: true },
  )
  // "Brainstorm: QM-12 " takes 18 units and 51 rockets take 102, which makes 120. In the label
  // "QM-12 " takes 6 and 97 rockets take 194, which makes 200.
  await actions.handleBrainstormFromTicket(ticket)
  // An odd place to cut: half a rocket would be left.
  expect(createBrainstormSession).toHaveBeenCalledWith({
    title: `Brainstorm: QM-12 ${'🚀'.repeat(51)}`,
    status: 'active',
  })
  expect(addBrainstormResource).toHaveBeenCalledWith({
    sessionId: 's1',
    resourceType: 'ticket',
    resourceId: 't1',
    label: `QM-12 ${'🚀'.repeat(97)}`,
  })
  expect(store.get()).toMatchObject({
    activeView: 'brainstorm',
    ticketDrawerOpen: false,
    brainstormOpenRequest: { sessionId: 's1' },
  })

  // The rail starts open, so there is a state to come back to once the brainstorm ends.
  store.set({ agentRailOpen: true })
  actions.handleBrainstormActiveChange(true)
  // Opened from the first one, another session must not take the closed rail for the one to come back to.
  actions.handleBrainstormActiveChange(true)
  expect(store.get().agentRailOpen).toBe(false)
  actions.handleBrainstormActiveChange(false)
  expect(store.get().agentRailOpen).toBe(true)
})

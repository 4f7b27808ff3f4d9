/*
 * Calls the assistant's tools by name through `callTool`, against a store that is opened anew
 * before each test, and checks the answers that a model would read. Refusals are compared as `{
 * error }` objects, because a tool's failure reaches the model as an answer and not as an
 * exception. Some tests write tickets, statuses and events straight into the store. The last one
 * puts a test Jira site behind the mirror, so that the two can differ and the tools have to bring
 * them together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Reply } from '../../../test/support/site/interceptions'
import { mirrorTestSite } from '../../atlassian/tickets/testing'
import { updateCachedJiraTicket } from '../../atlassian/tickets/updateCachedTicket'
import { listAgentProposals } from '../../store/assistant/proposals'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { upsertStatuses } from '../../store/jira/jiraStatuses'
import { upsertTicketStatusEvents } from '../../store/jira/statusEvents'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { connect, mirrorPage, mirrorTickets } from '../semantic/testing'
import { callTool } from './testing'
import { brainstormTools, workspaceTools } from './toolSets'

const doing = { id: 'doing', name: 'In Progress', category: 'in_progress' } as const
const done = { id: 'done', name: 'Done', category: 'done' } as const

beforeEach(() => void openTestStore())
afterEach(() => void vi.unstubAllEnvs())

test('models are offered every tool once, in the order of their sets', () => {
  const names = (tools: typeof brainstormTools) => tools.map(({ definition }) => definition.function.name)
  const [workspace, brainstorm] = [names(workspaceTools as typeof brainstormTools), names(brainstormTools)]
  expect([workspace.length, new Set(workspace).size]).toEqual([26, 26])
  expect([brainstorm.length, new Set(brainstorm).size]).toEqual([31, 31])
  // The first 8 tools are shared, places 8 to 13 belong to brainstorms alone, and the rest is
  // shared again: 31 - 6 + 1 for the workspace's notes makes 26. A tool added to either set
  // changes these numbers.
  expect(workspace).toEqual([...brainstorm.slice(0, 8), ...brainstorm.slice(14), 'update_context_notes'])
  for (const { definition } of brainstormTools) {
    const { name, parameters } = definition.function
    expect(name).toMatch(/^[a-z]+(_[a-z]+)+$/)
    // `defineTool` leaves `required` out when no parameter needs a value, so an empty list here
    // would mean that this was lost.
    expect(parameters).not.toHaveProperty('required', [])
  }
})

// The 60 mirrored tickets are more than the highest limit, so each count comes from the tool's own
// bounds: -1 is raised to 1, 500 is lowered to 50, and a missing limit means 20 for a list and 15
// for a search. A blank query matches nothing rather than everything.
test.each([
  { tool: 'list_tickets', input: { limit: -1 }, count: 1 },
  { tool: 'list_tickets', input: { limit: 500 }, count: 50 },
  { tool: 'list_tickets', input: {}, count: 20 },
  { tool: 'search_tickets', input: { query: 'ferry', limit: -1 }, count: 1 },
  { tool: 'search_tickets', input: { query: 'ferry' }, count: 15 },
  { tool: 'search_tickets', input: { query: ' ' }, count: 0 },
])('$tool with $input finds $count', async ({ tool, input, count }) => {
  connect('jira', 'c')
  mirrorTickets('c', Array(60).fill('A ferry'))
  expect(await callTool(tool, input)).toHaveLength(count)
})

test('without a Jira of its own, a workspace finds nothing of the others', async () => {
  // The tickets and the page below hang on a connection of another workspace. They are in the same
  // store, so only the check of the workspace keeps them out of the answers.
  upsertConnectionToDb({
    id: 'c',
    quartzmillWorkspaceId: 'other',
    providerId: 'jira',
    displayName: 'Jira',
    status: 'connected',
  })
  mirrorTickets('c', ['A ferry'])
  mirrorPage('c', 'Ferries', 'All about them')
  expect(await callTool('list_tickets', {})).toEqual([])
  expect(await callTool('search_tickets', { query: 'ferry' })).toEqual([])
  expect(await callTool('get_ticket_history', { ticketRef: 'PAY-1' })).toEqual({
    error: 'Ticket not found: PAY-1',
  })
  expect(await callTool('search_confluence_docs', { query: 'ferries' })).toMatchObject({ results: [] })
  expect(await callTool('get_confluence_doc', { docId: 'c:confluence-doc:Ferries' })).toEqual({
    error: 'That Confluence doc is not in the local cache.',
  })
  expect(await callTool('semantic_search', { query: 'ferry' })).toMatchObject({ results: [] })
})

test("the flow of work is reckoned within the user's own days", async () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  // Makes sure that the stubbed time zone is in force: midnight in Tokyo is 15:00 UTC of the day
  // before. Without it, the test could pass on days counted in UTC.
  expect(new Date(2025, 2, 10).toISOString()).toBe('2025-03-09T15:00:00.000Z')
  connect('jira', 'c')
  upsertStatuses('c', 'c:project:1', [doing, done])
  upsertTickets(
    'c',
    [1, 2, 3, 4].map(number => sampleTicket(number)),
  )
  // Each day is a day of March 2025, taken at local midnight. A ticket stays in a status until its
  // next move, or until the window ends.
  const moves: [ticket: number, status: typeof doing | typeof done, day: number][] = [
    [1, doing, 1],
    [1, done, 12],
    [2, doing, 14],
    [3, doing, 16],
    // This ticket was finished before the window, and only released within it.
    [4, done, 2],
    [4, done, 17],
  ]
  upsertTicketStatusEvents(
    moves.map(([ticket, status, day], place) => ({
      id: `e${place}`,
      connectionId: 'c',
      ticketId: `c:ticket:${ticket}`,
      historyId: `${place}`,
      itemIndex: 0,
      toStatusId: status.id,
      toStatusCategory: status.category,
      createdAt: new Date(2025, 2, day).toISOString(),
    })),
  )
  // The last day counts whole, so the window runs from midnight on the 10th to midnight on the
  // 20th.
  const window = { since: '2025-03-10', until: '2025-03-19' }
  // Stays are cut to the window. Done has 8 days (12th to 20th), 7 (10th to 17th) and 3 (17th to
  // 20th): 6 on average, 7 in the middle. In Progress has 2, 6 and 4. Only PAY-1 counts as
  // completed, since PAY-4 was done before the window began.
  expect(await callTool('query_ticket_flow', window)).toEqual({
    window,
    groupBy: 'status',
    groups: [
      { group: 'Done', segments: 3, avgDays: 6, medianDays: 7 },
      { group: 'In Progress', segments: 3, avgDays: 4, medianDays: 4 },
    ],
    ticketsCompletedInWindow: 1,
    stuckOutliers: [
      { ticketKey: 'PAY-2', status: 'In Progress', daysInStatus: 6 },
      { ticketKey: 'PAY-3', status: 'In Progress', daysInStatus: 4 },
    ],
  })
  // Grouped by assignee, only the three stays in progress count. The time that tickets spend in
  // Done would otherwise raise the average.
  expect(await callTool('query_ticket_flow', { ...window, groupBy: 'assignee' })).toMatchObject({
    groups: [{ group: 'Unassigned', segments: 3, avgDays: 4, medianDays: 4 }],
  })
  // The second value has the form of a date but names no real day. JavaScript's `Date` can roll
  // such a day over into March, which would shift the window without a word.
  for (const since of ['last week', '2025-02-31'])
    expect(await callTool('query_ticket_flow', { since })).toEqual({
      error: `since is no date: "${since}". Use one like 2025-03-14.`,
    })
})

test('what the model proposes waits, and stays within what it was asked about', async () => {
  connect('jira', 'c')
  upsertTickets('c', [sampleTicket(1), sampleTicket(2, { projectId: 'c:project:2', key: 'SEA-2' })])
  const scope = { type: 'space', projectId: 'c:project:1' } as const
  const propose = (ticketRef: string, patchMarkdown: string) =>
    callTool('propose_ticket_update', { ticketRef, patchMarkdown }, { scope })
  // The text has 20,002 characters with its blanks and is still accepted, so the limit applies
  // after trimming. The reference is found whatever its case.
  expect(await propose('pay-1', ` ${'x'.repeat(20_000)} `)).toMatchObject({ saved: true, ticket: 'PAY-1' })
  expect(await propose('PAY-1', 'x'.repeat(20_001))).toEqual({
    error: 'patchMarkdown is too long (max 20000 chars).',
  })
  expect(await propose('PAY-1', ' ')).toEqual({ error: 'ticketRef and patchMarkdown are required.' })
  // SEA-2 is in the mirror, but in the second project, and the scope names the first.
  expect(await propose('SEA-2', 'New')).toEqual({ error: 'No ticket matching "SEA-2" in the current scope.' })
  // Exactly one proposal is kept, so none of the three refused calls left anything behind.
  expect(listAgentProposals('default')).toMatchObject([
    { kind: 'ticket_update', state: 'pending', targetLabel: 'PAY-1 Ticket 1', provenance: 'brainstorm:s' },
  ])
})

test('Jira itself is asked for what the mirror lacks, and the mirror keeps it', async () => {
  const { site, tickets } = await mirrorTestSite([{ summary: 'Old title' }])
  const [{ key }] = tickets as [(typeof tickets)[number]]
  // Changes the issue at the site alone; the mirror still has the old title until the refresh.
  site.issues[0]!.summary = 'New title'
  expect(await callTool('refresh_ticket_from_jira', { ticketRef: key })).toMatchObject({
    ticket: { key, title: 'New title' },
    comments: [],
    source: 'jira-live',
  })
  expect(await callTool('get_ticket', { ticketRef: key })).toMatchObject({ ticket: { title: 'New title' } })
  const fresh = site.addIssue({ summary: 'Brand new' })
  // The limit of 0 still gives one result.
  expect(await callTool('search_jira_live', { jql: `key = "${fresh.key}"`, limit: 0 })).toMatchObject({
    results: [{ title: 'Brand new' }],
  })
  expect(await callTool('get_ticket', { ticketRef: fresh.key })).toMatchObject({
    ticket: { title: 'Brand new' },
  })
  // A search may show a ticket as it was before it was edited here.
  const search = () => callTool('search_jira_live', { jql: `key = "${key}"` })
  let known: Reply | undefined
  // Answers every search with the first reply, which stands for a search index that lags behind.
  // The first search below fills `known` with "New title", and the second gets the same reply
  // after the edit. If the mirror took it over, the edit would be lost.
  const forget = site.on('POST /rest/api/3/search/jql', (_, answer) => {
    known ??= answer()
    return known
  })
  await search()
  await updateCachedJiraTicket({ ticketId: tickets[0]!.id, patch: { title: 'Edited' } })
  await search()
  expect(await callTool('get_ticket', { ticketRef: key })).toMatchObject({ ticket: { title: 'Edited' } })
  // Takes the handler away again, so that the faulty query gets the site's own answer and not the
  // kept reply.
  forget()
  expect(await callTool('search_jira_live', { jql: 'colour = red' })).toEqual({
    error: expect.stringMatching(/^JQL search failed: ./),
  })
})

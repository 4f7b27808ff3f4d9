/*
 * Checks the system prompt as a whole: a scope is resolved against a test store, built into a
 * prompt for a fixed moment, and searched for the lines the model should see. Each test starts
 * from the same small mirror of one project, one sprint and two tickets, and adds what it needs
 * before it asks for the prompt. The order matters, since the prompt is read from the store at the
 * moment it is built. The last table checks the rounding of ages by itself.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { AgentScope } from '../../../shared/assistant/assistant'
import { setConnectionLastSyncedAt } from '../../store/connections/connections'
import { upsertComments } from '../../store/jira/comments'
import { upsertProjects } from '../../store/jira/jiraProjects'
import { upsertStatuses } from '../../store/jira/jiraStatuses'
import { upsertUsers } from '../../store/jira/jiraUsers'
import { upsertSprints } from '../../store/jira/sprints'
import { upsertTicketStatusEvents } from '../../store/jira/statusEvents'
import { upsertTickets } from '../../store/jira/tickets'
import { openTestStore } from '../../store/testing/openTestStore'
import { sampleTicket } from '../../store/testing/sampleTickets'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { connect } from '../semantic/testing'
import { resolveAgentContext } from './agentContext'
import { buildAgentSystemPrompt } from './agentSystemPrompt'
import { formatAge } from './freshness'

const projectId = 'c:project:1'
const sprintId = 'c:sprint:1'
const source = { providerId: 'jira', externalId: '1', url: '' }
const todo = { id: 'todo', name: 'To do', category: 'todo' } as const
const ada = { id: 'c:user:ada', displayName: 'Ada' }

/**
 * The moment is noon on March 5, 2025 in local time, since months count from 0. Local parts keep
 * the expected weekday the same in whatever time zone the tests run.
 */
const promptFor = (scope: AgentScope) =>
  buildAgentSystemPrompt(resolveAgentContext(scope), new Date(2025, 2, 5, 12))

beforeEach(() => {
  openTestStore()
  connect('jira', 'c')
  upsertProjects('c', [{ id: projectId, providerId: 'jira', source, key: 'PAY', name: 'Payments' }])
  upsertSprints('c', [{ id: sprintId, projectId, source, name: 'Pay 7', state: 'active', goal: 'Calm' }])
  upsertStatuses('c', projectId, [todo])
  upsertUsers('c', [ada])
  // One character more than the 1500 the prompt is expected to show, with blanks around it: the
  // ticket test below sees both the trimming and the cut.
  const description = { format: 'markdown', body: ` ${'x'.repeat(1_501)} ` } as const
  // The first ticket is in the sprint and the second is not. That is why the table below expects 2
  // tickets for the space, 1 for the sprint and 1 for the backlog.
  upsertTickets('c', [
    sampleTicket(1, {
      sprint: { id: sprintId, name: 'Pay 7' },
      priority: 'high',
      assignee: ada,
      description,
    }),
    sampleTicket(2),
  ])
})

// Each row gives a scope and pieces its prompt must contain. The rows with "gone" name a sprint
// and a ticket that the store doesn't have: the prompt is still built, with the sprint's name left
// out and no tickets counted, or with a bare "Ticket" as its scope.
test.each<[AgentScope, string[]]>([
  [{ type: 'space' }, ['Space · all spaces (2 tickets)', 'Tickets in scope: 2', 'Status breakdown: todo 2']],
  [
    { type: 'sprint', projectId, sprintId },
    [
      'Sprint · Pay 7 · PAY (1 tickets)',
      'Project: PAY — Payments',
      'Sprint: Pay 7 (active)',
      'Sprint goal: Calm',
    ],
  ],
  [{ type: 'sprint', projectId, sprintId: 'gone' }, ['Sprint · PAY', 'Tickets in scope: 0']],
  [{ type: 'backlog', projectId }, ['Backlog · PAY (1 tickets)']],
  [{ type: 'ticket', ticketId: 'gone' }, ['Current scope: Ticket\n']],
])('%j is described as it stands', (scope, lines) => {
  for (const line of lines) expect(promptFor(scope)).toContain(line)
})

test('a closed sprint is described with what moved on from it', () => {
  upsertSprints('c', [{ id: sprintId, projectId, source, name: 'Pay 7', state: 'closed' }])
  // Both tickets name the sprint as a former one, so the line has to count 2 and list both keys.
  upsertTickets(
    'c',
    [1, 2].map(number => sampleTicket(number, { formerSprintIds: [sprintId] })),
  )
  expect(promptFor({ type: 'sprint', projectId, sprintId })).toContain(
    'Moved on from this sprint unfinished: 2 (PAY-1, PAY-2)',
  )
})

test('a question beside a ticket comes with its story', () => {
  const createdAt = '2025-03-04T09:00:00.000Z'
  upsertTicketStatusEvents([
    {
      id: 'e',
      connectionId: 'c',
      ticketId: 'c:ticket:1',
      historyId: '1',
      itemIndex: 0,
      createdAt,
      toStatusId: 'todo',
      toStatusCategory: 'todo',
      actorUserId: ada.id,
    },
  ])
  const body = { format: 'markdown', body: 'Looks\n\nfine' } as const
  upsertComments('c', 'c:ticket:1', [{ id: 'k', author: ada, body, createdAt }])
  // From 11:00 on March 4 to noon on March 5 are 25 hours, just past the day after which data
  // counts as stale.
  setConnectionLastSyncedAt('c', new Date(2025, 2, 4, 11).toISOString())
  // The ticket is named by its key in lower case here, not by its id, and still has to be found.
  const prompt = promptFor({ type: 'ticket', ticketId: 'pay-1' })
  expect(prompt).toContain('Today is Wednesday, March 5, 2025.')
  expect(prompt).toContain('Data freshness: Jira synced 25h ago (stale). When')
  // Without the m flag, $ matches at the very end, so nothing may follow the ticket's story. The
  // event has no earlier status, which shows as "?", and the blank line inside the comment shrinks
  // to one space to keep it on its own list line.
  expect(prompt).toMatch(
    /\n\n## Focus ticket: PAY-1 — Ticket 1\nStatus: To do · Priority: high · Assignee: Ada\n\nx{1500}…\n\nStatus history:\n- 2025-03-04: \? → To do \(Ada\)\n\nLatest comments \(1\):\n- Ada: Looks fine$/,
  )
})

test('the assistant knows whose tickets are "mine"', () => {
  expect(promptFor({ type: 'space' })).not.toContain('The user is')
  saveWorkspacePreferencesToDb('default', { myJiraUserId: ada.id })
  expect(promptFor({ type: 'space' })).toContain('The user is Ada in Jira')
})

// 20:00 UTC on March 4 is 05:00 on March 5 in Tokyo. The zone has to be set before the prompt is
// built, and it is put back even if an expectation fails, so that later tests keep their own.
test('days are those of the user, not those of the stored times', () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  onTestFinished(() => void vi.unstubAllEnvs())
  upsertTicketStatusEvents([
    {
      id: 'e',
      connectionId: 'c',
      ticketId: 'c:ticket:1',
      historyId: '1',
      itemIndex: 0,
      toStatusId: 'todo',
      toStatusCategory: 'todo',
      createdAt: '2025-03-04T20:00:00.000Z',
    },
  ])
  const prompt = promptFor({ type: 'ticket', ticketId: 'pay-1' })
  expect(prompt).toContain("The user's time zone is Asia/Tokyo (GMT+9).")
  expect(prompt).toContain('- 2025-03-05: ? → To do')
})

// The rows sit at the edges of the rounding. 59.5 minutes round to 60 and so become "1h"; 47 h 20
// min round down to "47h", while 20 minutes more give 48 hours and thus "2d".
test.each([
  [-5, '1m'],
  [90, '2m'],
  [59 * 60 + 30, '1h'],
  [47 * 3600 + 20 * 60, '47h'],
  [47 * 3600 + 40 * 60, '2d'],
])('%d seconds are %s', (seconds, age) => expect(formatAge(seconds * 1000)).toBe(age))

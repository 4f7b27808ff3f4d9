/*
 * Holds the channels for analytics, the assistant, brainstorming and insights to what they take,
 * refuse, send and answer. Each table row names a channel's entry and runs one of its schemas
 * directly, so no bridge or back end is involved. Input goes through `input`, answers go through
 * `reply`, and `send` is called as the page would call it.
 */
import { expect, test } from 'vitest'
import { assistantRequests } from './assistant/assistant'
import { brainstormRequests } from './assistant/brainstorm'
import { analyticsRequests } from './insights/analytics'
import { insightRequests } from './insights/insights'

const { analyticsQuery, analyticsBackfillCommitStats } = analyticsRequests
const { agentSendMessage, agentListMessages, agentCancelTurn, agentConversationDelete } = assistantRequests
const { brainstormSessionCreate, brainstormSessionUpdate, brainstormDraftUpdate, brainstormSendMessage } =
  brainstormRequests
const { riskFlagSnooze, teamBriefGet, ticketTruth } = insightRequests

/**
 * Builds a question whose message has exactly `length` characters. Without the second argument the
 * `ephemeral` key is absent rather than undefined, so absent and false can be tried as separate
 * cases.
 */
const question = (length: number, ephemeral?: boolean) => ({
  message: 'a'.repeat(length),
  modelId: 'm',
  scope: { type: 'space' },
  history: [],
  userMessage: { id: 'u', role: 'user', content: 'Write the report', createdAt: '2026-03-01T09:00:00.000Z' },
  ...(ephemeral === undefined ? {} : { ephemeral }),
})
const patch = (fields: object) => ({ id: 'x', patch: fields })

test.each([
  { entry: analyticsQuery, sent: undefined, taken: { timeScope: '7d' } },
  { entry: analyticsQuery, sent: { timeScope: '30d', customSince: '2026-03-01' } },
  { entry: analyticsBackfillCommitStats, sent: undefined, taken: {} },
  { entry: agentListMessages, sent: undefined, taken: {} },
  { entry: agentSendMessage, sent: question(8000) },
  { entry: agentSendMessage, sent: question(60_000, true) },
  { entry: brainstormSessionCreate, sent: { title: 'Idea' }, taken: { title: 'Idea', status: 'active' } },
  { entry: brainstormSessionUpdate, sent: patch({ modelId: null }) },
  { entry: brainstormDraftUpdate, sent: patch({ title: 'Ship it' }) },
])('$entry.channel takes its input', ({ entry, sent, taken = sent }) => {
  // A row without `taken` expects its own `sent` back, so nothing may be added, dropped or changed
  // on the way.
  expect(entry.input.parse(sent)).toStrictEqual(taken)
})

// The lengths sit one past each limit: 8001 fails whether `ephemeral` is absent or false, and
// 60,001 fails even when it is true. An unknown field such as `colour` does not count as a change,
// so that patch is refused like an empty one.
test.each([
  { entry: analyticsQuery, sent: {}, error: 'Invalid option' },
  { entry: agentSendMessage, sent: question(8001), error: '8000 characters' },
  { entry: agentSendMessage, sent: question(8001, false), error: '8000 characters' },
  { entry: brainstormSendMessage, sent: { ...question(8001), sessionId: 's' }, error: '8000 characters' },
  { entry: agentSendMessage, sent: question(60_001, true), error: '<=60000' },
  {
    entry: brainstormSessionUpdate,
    sent: patch({ colour: 'red' }),
    error: 'At least one brainstorm session field is required.',
  },
  { entry: brainstormDraftUpdate, sent: patch({}), error: 'At least one draft field is required.' },
])('$entry.channel refuses with "$error"', ({ entry, sent, error }) => {
  // Looks at the first issue only. Input that is accepted has no error, which leaves undefined
  // here and fails the test as well.
  expect(entry.input.safeParse(sent).error?.issues[0]?.message).toContain(error)
})

test('the page may leave out what a channel can fill in', () => {
  expect(riskFlagSnooze.send('f')).toStrictEqual({ flagId: 'f', days: 3 })
  expect(agentListMessages.send('')).toStrictEqual({})
})

test.each([
  { entry: teamBriefGet, answered: null, received: undefined },
  { entry: ticketTruth, answered: undefined, received: undefined },
  { entry: agentConversationDelete, answered: { deleted: true }, received: undefined },
  { entry: agentCancelTurn, answered: { cancelled: false }, received: { cancelled: false } },
])('$entry.channel turns $answered into $received', ({ entry, answered, received }) => {
  // A null brief must parse without an error and reach the page as undefined, while a false
  // `cancelled` must survive as it is.
  expect(entry.reply.parse(answered)).toEqual(received)
})

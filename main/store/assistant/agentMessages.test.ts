/*
 * Checks the message and conversation stores together, on a test store opened before each test.
 * The helpers write messages whose content is their id and read threads back as lists of ids. Raw
 * SQL brings about stored states that the stores' own functions would not write.
 */
import { beforeEach, expect, test } from 'vitest'
import { getDb } from '../database'
import { openTestStore } from '../testing/openTestStore'
import {
  createAgentConversation,
  deleteAgentConversation,
  listAgentConversations,
  touchAgentConversation,
} from './agentConversations'
import {
  appendAgentMessage,
  clearAgentMessagesForWorkspace,
  listAgentMessagesForWorkspace,
} from './agentMessages'

beforeEach(() => void openTestStore())

const createdAt = '2025-03-01T09:00:00.000Z'
/**
 * Every message gets the same time, so the order of a thread rests on rowid alone.
 */
const say = (id: string, conversationId?: string, toolCallsUsed?: string[]) =>
  appendAgentMessage('w', { id, role: 'user', content: id, createdAt, toolCallsUsed }, conversationId)
const thread = (conversationId?: string) =>
  listAgentMessagesForWorkspace('w', conversationId).map(({ id }) => id)

test('a thread shows its newest messages in the order in which they came', () => {
  // These are three more than the default limit of 200, so '0', '1' and '2' drop out and the
  // thread begins with '3'.
  const ids = Array.from({ length: 203 }, (_, place) => String(place))
  for (const id of ids) say(id)
  expect(thread()).toEqual(ids.slice(3))
  say('looked', undefined, ['get_ticket'])
  // The number among the texts is left out, and a column that is not JSON costs the message its
  // tool calls but not its place.
  getDb().exec(`UPDATE agent_messages SET tool_calls_json = '["get_ticket", 5]' WHERE id = 'looked'`)
  getDb().exec(`UPDATE agent_messages SET tool_calls_json = 'damaged' WHERE id = '202'`)
  const [damaged, looked] = listAgentMessagesForWorkspace('w').slice(-2)
  expect([damaged!.toolCallsUsed, looked!.toolCallsUsed]).toEqual([undefined, ['get_ticket']])
})

test('conversations are kept apart from each other and from the thread without a name', () => {
  const [first, second] = [createAgentConversation('w', '  '), createAgentConversation('w', ' Ferries ')]
  expect([first.title, second.title]).toEqual(['New conversation', 'Ferries'])
  say('default')
  say('one', first.id)
  say('two', second.id)
  clearAgentMessagesForWorkspace('w')
  expect([thread(), thread(first.id), thread(second.id)]).toEqual([[], ['one'], ['two']])
  // As a text, '2025' sorts before any full time of that year or later, so the touched
  // conversation has to come first.
  getDb().exec(`UPDATE agent_conversations SET updated_at = '2025'`)
  touchAgentConversation(first.id)
  expect(listAgentConversations('w').map(({ id }) => id)).toEqual([first.id, second.id])
  // The wrong workspace deletes nothing. The second conversation does go, and the late message to
  // it is dropped without an error.
  deleteAgentConversation('other', first.id)
  deleteAgentConversation('w', second.id)
  say('late', second.id)
  expect([thread(first.id), thread(second.id), listAgentConversations('w').length]).toEqual([['one'], [], 1])
})

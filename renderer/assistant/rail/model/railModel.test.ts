/*
 * Covers the rail's functions that need no page: export text, file names, the history sent with a
 * question and the choice of sprint.
 */
import { expect, test } from 'vitest'
import type { AgentMessage } from '../../../../shared/assistant/assistant'
import type { Sprint } from '../../../../shared/jira/jiraProjects'
import { historyBefore } from '../../chat/historyBefore'
import { chooseSprint } from './agentScope'
import { nameFile, writeConversation } from './exportConversationAsMarkdown'

/**
 * The content doubles as the id, so messages in one test need different contents.
 */
const messageOf = (role: AgentMessage['role'], content: string, toolCallsUsed?: string[]): AgentMessage => ({
  id: content,
  role,
  content,
  createdAt: '2027-03-07T14:12:00.000Z',
  toolCallsUsed,
})

test('an exported conversation says who spoke and what the answers stand on', () => {
  // The repeated tool is expected once, with its count.
  const used = ['get_ticket', 'search_commits', 'get_ticket']
  const text = writeConversation('Release', [
    messageOf('system', 'Hidden'),
    messageOf('user', 'Why?'),
    messageOf('assistant', 'Because.', used),
  ])
  // The time is cut from each heading, because its format depends on the machine's locale and time
  // zone.
  expect(text.replace(/ — .*/g, '')).toBe(
    '# Release\n\n## You\n\nWhy?\n\n## Assistant\n\nBecause.\n\n_Data sources: get ticket ×2 · search commits_\n',
  )
})

test.each([
  ['Assistant conversation', 'assistant-conversation.md'],
  ['  Überblick: März/April ', 'überblick-märzapril.md'],
  ['?!', 'conversation.md'],
])('%j is saved as %s', (title, name) => {
  expect(nameFile(title)).toBe(name)
})

test('the last nineteen messages go along with a question, without what the page said itself', () => {
  const talk = Array.from({ length: 30 }, (_, place) =>
    messageOf(place % 2 ? 'assistant' : 'user', `${place}`),
  )
  // Thirty messages numbered 0 to 29 leave 11 to 29. If the system note counted among the
  // nineteen, the history would start at 12.
  const history = historyBefore([...talk, messageOf('system', 'Note')])
  expect([history.length, history[0]?.content]).toEqual([19, '11'])
})

test('until a sprint is chosen it is the one that runs', () => {
  const sprints = ['closed', 'active', 'future'].map(state => ({ id: state, state }) as Sprint)
  // An id that no longer exists falls back to the running sprint, while a closed sprint that was
  // chosen is kept.
  expect(['gone', 'closed', undefined].map(id => chooseSprint(sprints, id)?.id)).toEqual([
    'active',
    'closed',
    'active',
  ])
})

import type { ChatBody, Gateway, Script } from '../../../test/gateway/gateway'
import { openTestGateway } from '../../../test/gateway/openTestGateway'
import { openTestStore } from '../../store/testing/openTestStore'
import { connect } from '../semantic/testing'

/** For tests: a new store whose workspace has a gateway, and Jira as connection "c". */
export async function openTalk(): Promise<Gateway> {
  openTestStore()
  const gateway = await openTestGateway()
  connect('openrouter', 'gateway', gateway)
  connect('jira', 'c')
  return gateway
}

/** A reply that calls a tool. */
export const use = (name: string, input: object | string = {}) => ({
  toolCalls: [{ name, arguments: input }],
})

/** Makes the models say this, one thing after the other. */
export function answers(gateway: Gateway, ...said: ReturnType<Script>[]): void {
  let next = 0
  gateway.scripts = [() => said[Math.min(next++, said.length - 1)]]
}

let lastId = 0
export const question = (message = 'What is stuck?', input: object = {}) => ({
  message,
  modelId: 'demo/steady',
  scope: { type: 'space' },
  history: [],
  userMessage: { id: `m${++lastId}`, role: 'user', content: message, createdAt: new Date().toISOString() },
  ...input,
})

export const chats = (gateway: Gateway) =>
  gateway.asked('POST /chat/completions').map(({ body }) => body as unknown as ChatBody)

/** The results of the tools, as the latest request tells them. */
export const toolResults = (gateway: Gateway) =>
  chats(gateway)
    .at(-1)!
    .messages.filter(({ role }) => role === 'tool')
    .map(({ content }) => String(content))

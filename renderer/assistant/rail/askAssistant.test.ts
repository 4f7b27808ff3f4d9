/*
 * Checks what happens after a failure, when a question or a read is tried again. Both tests call
 * the `retry` that `Talk` keeps in the thread's outcome, just as the panel's retry button does.
 */
import { expect, test, vi } from 'vitest'
import type { AgentMessage, AgentSendMessageInput } from '../../../shared/assistant/assistant'
import { heldAnswer, settled } from '../../foundation/testing/heldAnswer'
import { openWorkspaces } from '../../foundation/testing/openWorkspaces'
import { Talk } from '../chat/Talk'
import { askAssistant } from './askAssistant'

test("a client's question that is put again goes to its own assistant, whichever workspace is opened meanwhile", async () => {
  // Held back until `give`, so that the workspace can change while the retry is still reading the
  // stored messages.
  const stored = heldAnswer<AgentMessage[]>()
  const asked: string[] = []
  const { bridge, show } = openWorkspaces(workspaceOf => ({
    listAgentMessages: () => stored.answer,
    // Each attempt notes its workspace and then fails, and the first failure provides the `retry`
    // used below.
    async sendAgentMessage() {
      asked.push(workspaceOf())
      throw new Error('Busy.')
    },
  }))
  vi.stubGlobal('window', { quartzMill: bridge })
  const talk = new Talk()
  const userMessage = { id: 'q1', role: 'user', content: 'Who is late?', createdAt: '' } as const
  askAssistant(talk, { message: 'Who is late?', userMessage } as AgentSendMessageInput)
  await settled()
  talk.state.threads['']!.outcome!.retry!()
  show('other client')
  stored.give([])
  await settled()
  // The second entry was sent after the switch and still names the first workspace.
  expect(asked).toEqual(['client', 'client'])
})

test("messages that can't be read say why, until they are there", async () => {
  const messages = [{ id: 'q1', role: 'user', content: 'Who is late?', createdAt: '' }] as AgentMessage[]
  // Only the first call fails; the retry gets the messages.
  const list = vi.fn(async () => messages).mockRejectedValueOnce(new Error('The disk is full.'))
  const talk = new Talk()
  await talk.read('', list)
  expect(talk.state.threads['']!.outcome).toMatchObject({ text: 'The disk is full.', failed: true })
  talk.state.threads['']!.outcome!.retry!()
  await settled()
  expect(talk.state.threads['']).toEqual({ messages, outcome: undefined })
})

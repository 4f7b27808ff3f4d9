/*
 * Sends an example of every reply and event in the contract through the real bridge and checks
 * what comes out at the page's end. The setup stands in for the window and the shell, and both
 * tests share the page and the listeners it fills.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { handle } from '../../platform'
import { answer } from '../../platform/window/channels'
import type { PushedEvent, Request } from '../../shared/request'
import { exampleOf } from './exampleOf'

/** What the page gets of these replies in place of the whole. */
const reduced: Record<string, unknown> = {
  openCloudConnections: undefined,
  sendTranscriptionChunk: undefined,
  openMediaPrivacySettings: undefined,
  clearAgentMessages: undefined,
  deleteAgentConversation: undefined,
  dismissRiskFlag: undefined,
  snoozeRiskFlag: undefined,
  startTranscription: exampleOf(z.string()),
  clearTranscriptRecordings: 1,
  getGitLabIncompleteCommitsStats: { count: 0 },
}

const listeners = new Map<string, (payload: unknown) => void>()
const page: { quartzMill?: Record<string, (argument: unknown) => unknown> } = {}
let requests: Request[]
let events: PushedEvent[]

// The stubs have to stand before the bridge is loaded, since it puts its methods on the window as
// it loads. A static import would run too early.
beforeAll(async () => {
  vi.stubGlobal('window', page)
  vi.stubGlobal('shell', {
    async invoke(channel: string, input: unknown) {
      const window = undefined as never
      const { text } = await answer({ kind: 'request', id: 1, channel, input, unset: [] }, window)
      return JSON.parse(text).reply
    },
    on: (channel: string, listener: (payload: unknown) => void) => listeners.set(channel, listener),
  })
  await import('../../bridge')
  const contract = await import('../../shared/contract')
  requests = Object.values(contract.requests)
  events = Object.values(contract.events)
})

test('every reply reaches the page with all its fields', async () => {
  for (const { channel, method, input, reply } of requests) {
    if (!method) continue
    const example = exampleOf(reply)
    handle(channel, () => example)
    const received = await page.quartzMill?.[method]?.(exampleOf(input))
    // Some reduced replies are themselves undefined, so the test asks whether the key is there,
    // not what it holds. toStrictEqual also tells a missing field from an undefined one.
    expect(received, method).toStrictEqual(method in reduced ? reduced[method] : example)
  }
})

test('every event reaches its listener with all its fields', () => {
  for (const { channel, method, payload } of events) {
    const listener = vi.fn()
    page.quartzMill?.[method]?.(listener)
    // If nothing listens on the channel, nothing is called, and the count below fails.
    listeners.get(channel)?.(exampleOf(payload))
    expect(listener, method).toHaveBeenCalledExactlyOnceWith(exampleOf(payload))
  }
})

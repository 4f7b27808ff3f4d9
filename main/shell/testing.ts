import type { z } from 'zod'
import type { AppWindow } from '../../platform'
import { answer } from '../../platform/window/channels'
import type { Request } from '../../shared/request'
import { registerIpcHandlers } from './requests/registerIpcHandlers'

let isRegistered = false

/** A window whose page keeps what it is told. */
export function testWindow(): AppWindow & { told: { channel: string; payload: unknown }[] } {
  const told: { channel: string; payload: unknown }[] = []
  return {
    told,
    isGone: false,
    send: (channel, payload) => void told.push({ channel, payload }),
    setIcon() {},
    askForMicrophone: async () => false,
    onPageLeft: () => () => {},
    async close() {},
  }
}

/** Asks the back end as the page does: gives what the page would get, or fails with what it would be told. */
export async function ask<Entry extends Request>(
  { channel, reply: record }: Entry,
  input?: unknown,
  caller: AppWindow = testWindow(),
): Promise<z.output<Entry['reply']>> {
  if (!isRegistered) registerIpcHandlers()
  isRegistered = true
  const { text, items } = await answer(
    { kind: 'request', id: 1, channel, input: { input }, unset: [] },
    caller,
  )
  const { reply, message } = JSON.parse(text)
  if (message !== undefined) throw new Error(message)
  // A long list is written apart from its message.
  return record.parse(items ? JSON.parse(JSON.stringify(items)) : reply) as z.output<Entry['reply']>
}

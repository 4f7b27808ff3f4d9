import type { z } from 'zod'
import type { BridgeMethods, PushedEvent, Request } from '../shared/request'
import { checkReply } from './checkReply'

type Shell = typeof shell

/** One method for each request that the page can reach and for each event. */
export function buildBridge<
  Requests extends Record<string, Request>,
  Events extends Record<string, PushedEvent>,
>(requests: Requests, events: Events, { invoke, on }: Shell): BridgeMethods<Requests, Events> {
  const methods: Record<string, unknown> = {}
  for (const { method, channel, send, reply } of Object.values(requests)) {
    if (!method) continue
    methods[method] = async (...args: never[]) => checkReply(reply, await invoke(channel, send(...args)))
  }
  for (const { method, channel, payload } of Object.values(events)) {
    methods[method] = (listener: (payload: unknown) => void) =>
      on(channel, received => deliver(channel, payload, received, listener))
  }
  return Object.freeze(methods) as BridgeMethods<Requests, Events>
}

function deliver(
  channel: string,
  schema: z.ZodType,
  received: unknown,
  listener: (payload: unknown) => void,
): void {
  const checked = schema.safeParse(received)
  if (checked.success) listener(checked.data)
  else console.error(`Dropped an event on ${channel}:`, checked.error.message)
}

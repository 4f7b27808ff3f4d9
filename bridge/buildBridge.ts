/*
 * Turns tables of requests and events into one frozen object of functions for the page. A
 * request's arguments travel with a workspace id, and its reply is handed on only once it fits its
 * schema; event payloads that don't fit are dropped.
 */
import type { z } from 'zod'
import type { BridgeMethods, PushedEvent, Request, SentRequest, WorkspaceBridge } from '../shared/request'
import { checkReply } from './checkReply'

type Shell = typeof shell

/**
 * Gives the page a method for each request that it can make and for each event, and two that name the workspace which
 * requests are about.
 */
export function buildBridge<
  Requests extends Record<string, Request>,
  Events extends Record<string, PushedEvent>,
>(
  requests: Requests,
  events: Events,
  { invoke, on }: Shell,
): WorkspaceBridge<BridgeMethods<Requests, Events>> {
  // Stays undefined until showsWorkspace is called, and requests made before then carry no
  // workspace id.
  let shown: string | undefined
  // Takes a function rather than an id, so that the plain methods read the workspace anew at each
  // call.
  const methodsFor = (workspaceOf: () => string | undefined) => {
    const methods: Record<string, unknown> = {}
    for (const { method, channel, send, reply } of Object.values(requests)) {
      if (!method) continue
      methods[method] = async (...args: never[]) => {
        const sent: SentRequest = { workspaceId: workspaceOf(), input: send(...args) }
        return checkReply(reply, await invoke(channel, sent))
      }
    }
    return methods
  }
  const methods = methodsFor(() => shown)
  for (const { method, channel, payload } of Object.values(events)) {
    methods[method] = (listener: (payload: unknown) => void) =>
      on(channel, received => deliver(channel, payload, received, listener))
  }
  // The default is read when inWorkspace is called, so the copy keeps that workspace even if
  // another is shown later.
  methods.inWorkspace = (workspaceId = shown) => ({ ...methods, ...methodsFor(() => workspaceId) })
  methods.showsWorkspace = (workspaceId: string) => {
    shown = workspaceId
  }
  return Object.freeze(methods) as never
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

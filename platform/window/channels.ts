import type { PageMessage } from './pageMessage'
import type { ShellMessage } from './pageShell'
import type { AppWindow } from './showPage'

/** Thousands of records, written or read as one, would keep all other work waiting. */
export const ITEMS_AT_ONCE = 500

type Handler = (input: unknown, caller: AppWindow) => unknown

const handlers = new Map<string, Handler>()

/** Answers what pages ask on a channel. */
export function handle(channel: string, handler: Handler): void {
  if (handlers.has(channel)) throw new Error(`The channel ${channel} has a handler already.`)
  handlers.set(channel, handler)
}

type PageRequest = Extract<PageMessage, { kind: 'request' }>

interface Answer {
  /** The handler's reply or failure as the JSON of a `ShellMessage`. */
  text: string
  /** What belongs in the list that the message replies with, where that is too long to be written at once. */
  items?: unknown[]
}

export async function answer(request: PageRequest, caller: AppWindow): Promise<Answer> {
  const { id, channel } = request
  try {
    const handler = handlers.get(channel)
    if (!handler) throw new Error('Nothing answers on this channel.')
    const reply = await handler(readInput(request), caller)
    const items = Array.isArray(reply) && reply.length > ITEMS_AT_ONCE ? reply : undefined
    return {
      text: JSON.stringify({ kind: 'reply', id, reply: items ? [] : reply } satisfies ShellMessage),
      items,
    }
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    const message = `Error invoking remote method '${channel}': Error: ${reason}`
    return { text: JSON.stringify({ kind: 'failure', id, message } satisfies ShellMessage) }
  }
}

/** Puts back the keys whose value is undefined: in an input they mean "clear this". */
function readInput({ input, unset }: PageRequest): unknown {
  for (const path of unset) {
    const holder = path.slice(0, -1).reduce(ownValue, input)
    if (isHolder(holder)) holder[path.at(-1)!] = undefined
  }
  return input
}

/** A value that writes its own JSON may lack what its path names, which must not lead to JavaScript's own objects. */
function ownValue(holder: unknown, key: string): unknown {
  return isHolder(holder) && Object.hasOwn(holder, key) ? holder[key] : undefined
}

function isHolder(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}

import { setImmediate } from 'node:timers/promises'
import type { PageMessage, ShellMessage } from './pageShell'
import type { AppWindow } from './showPage'

type Handler = (input: unknown, caller: AppWindow) => unknown

const ITEMS_AT_ONCE = 500

const handlers = new Map<string, Handler>()

/** Answers what pages ask on a channel. */
export function handle(channel: string, handler: Handler): void {
  if (handlers.has(channel)) throw new Error(`The channel ${channel} has a handler already.`)
  handlers.set(channel, handler)
}

type PageRequest = Extract<PageMessage, { kind: 'request' }>

/**
 * The handler's reply or failure as the JSON of a `ShellMessage`. Where the reply is a long list, more texts follow,
 * each with some of its items: written as one, thousands of records would keep all other work waiting.
 */
export async function answer(request: PageRequest, caller: AppWindow): Promise<[string, ...string[]]> {
  const { id, channel } = request
  try {
    const handler = handlers.get(channel)
    if (!handler) throw new Error('Nothing answers on this channel.')
    const reply = await handler(readInput(request), caller)
    const write = (part: unknown) => JSON.stringify({ kind: 'reply', id, reply: part } satisfies ShellMessage)
    return Array.isArray(reply) && reply.length > ITEMS_AT_ONCE
      ? [write([]), ...(await writeItems(reply))]
      : [write(reply)]
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    const message = `Error invoking remote method '${channel}': Error: ${reason}`
    return [JSON.stringify({ kind: 'failure', id, message } satisfies ShellMessage)]
  }
}

async function writeItems(list: unknown[]): Promise<string[]> {
  const texts: string[] = []
  for (let start = 0; start < list.length; start += ITEMS_AT_ONCE) {
    await setImmediate()
    texts.push(JSON.stringify(list.slice(start, start + ITEMS_AT_ONCE)))
  }
  return texts
}

/** Puts back the keys whose value is undefined: in an input they mean "clear this". */
function readInput({ input, unset }: PageRequest): unknown {
  for (const path of unset) {
    const holder = path
      .slice(0, -1)
      .reduce((value, key) => value[key] as never, input as Record<string, unknown>)
    holder[path.at(-1)!] = undefined
  }
  return input
}

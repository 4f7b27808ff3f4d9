import type { PageMessage, ShellMessage } from './pageShell'
import type { AppWindow } from './showPage'

type Handler = (input: unknown, caller: AppWindow) => unknown

const handlers = new Map<string, Handler>()

/** Answers what pages ask on a channel. */
export function handle(channel: string, handler: Handler): void {
  if (handlers.has(channel)) throw new Error(`The channel ${channel} has a handler already.`)
  handlers.set(channel, handler)
}

type PageRequest = Extract<PageMessage, { kind: 'request' }>

/** The handler's reply or failure as the JSON of a `ShellMessage`. */
export async function answer(request: PageRequest, caller: AppWindow): Promise<string> {
  const { id, channel } = request
  try {
    const handler = handlers.get(channel)
    if (!handler) throw new Error('Nothing answers on this channel.')
    const reply = await handler(readInput(request), caller)
    return JSON.stringify({ kind: 'reply', id, reply } satisfies ShellMessage)
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    const message = `Error invoking remote method '${channel}': Error: ${reason}`
    return JSON.stringify({ kind: 'failure', id, message } satisfies ShellMessage)
  }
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

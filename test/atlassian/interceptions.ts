import type { AskedRequest } from './site'

/** "GET /rest/api/3/myself" exactly, a pattern for method, path and query, or a test of one's own. */
export type Matcher = string | RegExp | ((request: AskedRequest) => boolean)

export interface Reply {
  status?: number
  headers?: Record<string, string>
  /** Sent as JSON, a text as it is. */
  body?: unknown
  /** After half of the body, send nothing more or break the connection. */
  cut?: 'stall' | 'break'
}

/**
 * What happens to a request instead: a status, a whole reply, a broken connection, or a function that may let
 * the site do its work first, wait, change the reply or lose it.
 */
export type Reaction =
  | number
  | Reply
  | 'break'
  | ((request: AskedRequest, answer: () => Reply) => Reply | 'break' | Promise<Reply | 'break'>)

interface Interception {
  matcher: Matcher
  reaction: Reaction
  times: number
}

export function isMatch(matcher: Matcher, request: AskedRequest): boolean {
  if (typeof matcher === 'function') return matcher(request)
  const line = `${request.method} ${request.path}`
  return typeof matcher === 'string'
    ? matcher === line
    : matcher.test(`${line}?${new URLSearchParams(request.query)}`)
}

function defer<T>(): { promise: Promise<T>; settle(value: T): void } {
  let settle: (value: T) => void = () => {}
  const promise = new Promise<T>(resolve => {
    settle = resolve
  })
  return { promise, settle }
}

export class Interceptions {
  private list: Interception[] = []

  /** The newest one that fits wins. Returns how to take it back. */
  add(matcher: Matcher, reaction: Reaction, times = Number.POSITIVE_INFINITY): () => void {
    const interception = { matcher, reaction, times }
    this.list.unshift(interception)
    return () => {
      this.list = this.list.filter(known => known !== interception)
    }
  }

  hold(matcher: Matcher): { arrived: Promise<AskedRequest>; release(): void } {
    const arrived = defer<AskedRequest>()
    const released = defer<void>()
    const remove = this.add(matcher, async (request, answer) => {
      arrived.settle(request)
      await released.promise
      return answer()
    })
    const release = () => {
      remove()
      released.settle()
    }
    return { arrived: arrived.promise, release }
  }

  async reply(request: AskedRequest, answer: () => Reply): Promise<Reply | 'break'> {
    const found = this.list.find(({ matcher, times }) => times > 0 && isMatch(matcher, request))
    if (!found) return answer()
    found.times -= 1
    const { reaction } = found
    if (typeof reaction === 'function') return reaction(request, answer)
    return typeof reaction === 'number'
      ? { status: reaction, body: { errorMessages: [], errors: {} } }
      : reaction
  }
}

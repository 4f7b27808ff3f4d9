/** What every stand-in keeps of a request. */
export interface AskedRequest {
  method: string
  path: string
  query: Record<string, string>
  /** Absent until the answer is sent, and for good when the caller gave up or the connection broke. */
  status?: number
  /** Why the service refused it, in more words than it uses itself. */
  refused?: string
}

/** "GET /rest/api/3/myself" exactly, a pattern for method, path and query, or a test of one's own. */
export type Matcher<Asked = AskedRequest> = string | RegExp | ((request: Asked) => boolean)

export interface Reply {
  status?: number
  headers?: Record<string, string>
  /** Text and bytes as they are, anything else as JSON. */
  body?: unknown
  /** After half of the body, send nothing more or break the connection. */
  cut?: 'stall' | 'break'
}

/**
 * What happens to a request instead: a status, a whole reply, a broken connection, or a function that may let
 * the site do its work first, wait, change the reply or lose it.
 */
export type Reaction<Asked = AskedRequest, Answer = Reply> =
  | number
  | Reply
  | 'break'
  | ((request: Asked, answer: () => Answer) => Reply | 'break' | Promise<Reply | 'break'>)

interface Interception<Asked, Answer> {
  matcher: Matcher<Asked>
  reaction: Reaction<Asked, Answer>
  times: number
}

export function isMatch<Asked extends AskedRequest>(matcher: Matcher<Asked>, request: Asked): boolean {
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

/** `Answer` is what the site gives by itself: a reply, or a promise of one. */
export class Interceptions<Asked extends AskedRequest, Answer extends Reply | Promise<Reply> = Reply> {
  private list: Interception<Asked, Answer>[] = []

  /** Of several that fit a request, the newest one counts. Returns a function that takes this one back. */
  add(
    matcher: Matcher<Asked>,
    reaction: Reaction<Asked, Answer>,
    times = Number.POSITIVE_INFINITY,
  ): () => void {
    const interception = { matcher, reaction, times }
    this.list.unshift(interception)
    return () => {
      this.list = this.list.filter(known => known !== interception)
    }
  }

  hold(matcher: Matcher<Asked>): { arrived: Promise<Asked>; release(): void } {
    const arrived = defer<Asked>()
    const released = defer<void>()
    const remove = this.add(matcher, async (request, answer) => {
      arrived.settle(request)
      await released.promise
      const reply: Reply | Promise<Reply> = answer()
      return reply
    })
    const release = () => {
      remove()
      released.settle()
    }
    return { arrived: arrived.promise, release }
  }

  async reply(request: Asked, answer: () => Answer): Promise<Reply | 'break'> {
    const found = this.list.find(({ matcher, times }) => times > 0 && isMatch(matcher, request))
    const reply = (): Reply | Promise<Reply> => answer()
    if (!found) return reply()
    found.times -= 1
    const { reaction } = found
    if (typeof reaction === 'function') return reaction(request, answer)
    return typeof reaction === 'number'
      ? { status: reaction, body: { errorMessages: [], errors: {} } }
      : reaction
  }
}

import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import {
  type AskedRequest,
  Interceptions,
  isMatch,
  type Matcher,
  type Reaction,
  type Reply,
} from './interceptions'
import { Refusal } from './Refusal'
import { sendReply } from './sendReply'

/** A request as it came in. */
export interface ReceivedRequest extends AskedRequest {
  search: URLSearchParams
  headers: IncomingHttpHeaders
  body: Buffer
}

/** What every stand-in offers. `Answer` is what it gives by itself: a reply, or a promise of one. */
export interface ServedSite<Asked extends AskedRequest, Answer extends Reply | Promise<Reply> = Reply> {
  url: string
  /** Every request so far, in the order of arrival. */
  requests: Asked[]
  asked(matcher: Matcher<Asked>): Asked[]
  /** Answers the next `times` matching requests in another way. Returns a function that takes it back. */
  on(matcher: Matcher<Asked>, reaction: Reaction<Asked, Answer>, times?: number): () => void
  /** Keeps matching requests waiting. `arrived` settles with the first. */
  hold(matcher: Matcher<Asked>): { arrived: Promise<Asked>; release(): void }
  stop(): Promise<void>
}

interface Service<Asked, Answer> {
  /** What is kept of a request. */
  note(received: ReceivedRequest): Asked
  /** May throw a `Refusal`. */
  answer(asked: Asked, received: ReceivedRequest): Answer
  send?(response: ServerResponse, reply: Reply): void | Promise<void>
  /** Takes the connection of a caller who asked for a socket, with the method "WS", and was answered no status. */
  connect?(asked: Asked, request: IncomingMessage, connection: Duplex, head: Buffer): void
}

/** Gives a stand-in its address on this machine. Whatever it throws beside refusals is a fault of its own. */
export async function serveSite<
  Site extends ServedSite<Asked, Answer> & { now?(): number },
  Asked extends AskedRequest,
  Answer extends Reply | Promise<Reply> = Reply,
>(service: Service<Asked, Answer>, own: Omit<Site, keyof ServedSite<Asked>>): Promise<Site> {
  const { note, answer, send = sendReply, connect } = service
  const interceptions = new Interceptions<Asked, Answer>()

  async function take(request: IncomingMessage, method: string, body: Buffer) {
    const { pathname: path, searchParams: search } = new URL(request.url ?? '/', site.url)
    const query = Object.fromEntries(search)
    const received = { method, path, query, search, headers: request.headers, body }
    const asked = note(received)
    site.requests.push(asked)
    const reply = await interceptions.reply(asked, () => orRefusal(asked, () => answer(asked, received)))
    return { asked, reply }
  }

  // On a busy machine a caller would take up a connection again just as it is given up here.
  const server = createServer({ keepAliveTimeout: 0 }, async (request, response) => {
    try {
      const { asked, reply } = await take(request, request.method ?? 'GET', await buffer(request))
      if (reply === 'break') response.destroy()
      if (response.destroyed || reply === 'break') return
      if (site.now) response.setHeader('date', new Date(site.now()).toUTCString())
      await send(response, reply)
      asked.status = reply.status ?? 200
    } catch (error) {
      if (response.headersSent || response.destroyed) response.destroy()
      else sendReply(response, { status: 500, body: error instanceof Error ? error.stack : String(error) })
    }
  })
  server.on('upgrade', async (request, connection, head) => {
    const { asked, reply } = await take(request, 'WS', head)
    if (connect && reply !== 'break' && !reply.status) return connect(asked, request, connection, head)
    const status = reply === 'break' ? 502 : reply.status
    connection.end(`HTTP/1.1 ${status} Refused\r\nconnection: close\r\n\r\n`)
  })
  await once(server.listen(0, 'localhost'), 'listening')

  const served: ServedSite<Asked, Answer> = {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    requests: [],
    asked: matcher => site.requests.filter(request => isMatch(matcher, request)),
    on: (matcher, reaction, times) => interceptions.add(matcher, reaction, times),
    hold: matcher => interceptions.hold(matcher),
    async stop() {
      const closed = once(server, 'close')
      server.close()
      server.closeAllConnections()
      await closed
    },
  }
  const site = Object.assign(own, served) as unknown as Site
  return site
}

function orRefusal<Answer extends Reply | Promise<Reply>>(asked: AskedRequest, answer: () => Answer): Answer {
  const refuse = (error: unknown): Reply => {
    if (!(error instanceof Refusal)) throw error
    asked.refused = error.message
    return { status: error.status, body: error.body, headers: error.headers }
  }
  try {
    const reply = answer()
    return (reply instanceof Promise ? reply.catch(refuse) : reply) as Answer
  } catch (error) {
    return refuse(error) as Answer
  }
}

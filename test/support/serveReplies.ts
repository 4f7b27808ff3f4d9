import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { onTestFinished } from 'vitest'

export interface ServedReply {
  status?: number
  headers?: Record<string, string>
  /** Text and bytes as they are, anything else as JSON. */
  body?: unknown
  /** Holds the reply back until this settles. */
  after?: Promise<unknown>
  /** No answer at all, a closed connection in its place, or a body that breaks off or stands still half-way. */
  fault?: 'silent' | 'closed' | 'broken' | 'stalled'
}

export interface AskedRequest {
  method: string
  /** The path with its query. */
  path: string
  headers: IncomingHttpHeaders
  body: string
}

/**
 * A server on this machine that answers with the given replies in their order and keeps what it was asked. It
 * ends with the test that started it.
 */
export async function serveReplies(
  replies: readonly ServedReply[],
): Promise<{ url: string; asked: AskedRequest[] }> {
  const asked: AskedRequest[] = []
  const server = createServer(async (request, response) => {
    const { method = '', url: path = '', headers } = request
    const place = asked.push({ method, path, headers, body: '' }) - 1
    asked[place]!.body = await text(request)
    const reply = replies[place] ?? { status: 400, body: `Nothing to answer to ${method} ${path}` }
    await reply.after
    answer(response, reply)
  })
  onTestFinished(() => {
    server.close()
    server.closeAllConnections()
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, asked }
}

function answer(response: ServerResponse, { status = 200, headers, body = '', fault }: ServedReply): void {
  if (fault === 'silent') return
  if (fault === 'closed') return void response.destroy()
  const isRaw = typeof body === 'string' || Buffer.isBuffer(body)
  const bytes = Buffer.from(isRaw ? body : JSON.stringify(body))
  response.writeHead(status, { 'content-length': status === 204 ? 0 : bytes.length, ...headers })
  if (!fault) return void response.end(bytes)
  response.write(bytes.subarray(0, bytes.length / 2), () => {
    if (fault === 'broken') response.destroy()
  })
}

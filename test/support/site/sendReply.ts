/*
 * Sends a reply's body whole, or just the first half when it is cut.
 */
import type { ServerResponse } from 'node:http'
import type { Reply } from './interceptions'

export function sendReply(response: ServerResponse, { status = 200, headers, body, cut }: Reply): void {
  const isRaw = typeof body === 'string' || Buffer.isBuffer(body)
  const bytes = body === undefined ? Buffer.alloc(0) : Buffer.from(isRaw ? body : JSON.stringify(body))
  // Counts the whole body even for a cut reply, so the caller still expects the rest.
  const length = { 'content-length': String(bytes.length) }
  response.writeHead(status, { 'content-type': 'application/json;charset=UTF-8', ...length, ...headers })
  // Of 5 bytes, a cut sends 2; "stall" then leaves the response open.
  if (!cut) response.end(bytes)
  else response.write(bytes.subarray(0, bytes.length / 2), () => cut === 'break' && response.destroy())
}

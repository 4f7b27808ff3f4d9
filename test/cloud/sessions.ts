/*
 * Finds the session behind a request's bearer token, and the desktop behind that session. Routes
 * call the strictest check that they need.
 */
import type { AskedRequest, Cloud, CloudDevice, Session } from './cloud'
import { refuse } from './refusals'

export function readToken({ headers }: AskedRequest): string {
  return headers.authorization?.replace(/^Bearer /, '') ?? ''
}

export function requireSession(cloud: Cloud, asked: AskedRequest): Session {
  const session = cloud.sessions.get(readToken(asked))
  // A missing header reads as an empty token. A session has ended in the very millisecond of
  // expiresAt.
  if (!session || session.expiresAt <= Date.now())
    throw refuse(401, 'session_ended', 'Your session has ended. Sign in again.')
  return session
}

export function requireDevice(cloud: Cloud, asked: AskedRequest): CloudDevice {
  const { device } = requireSession(cloud, asked)
  if (!device) throw refuse(403, 'device_unknown', "This session doesn't belong to a desktop.")
  return device
}

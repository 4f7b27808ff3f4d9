import { randomUUID } from 'node:crypto'
import type { CloudAuthState } from '../../../shared/cloud/cloudAccount'
import { logMain, summarizeError } from '../../log'
import type { DeviceIdentity } from './desktopDeviceIdentity'
import {
  askForToken,
  bindDevice,
  currentDeviceSchema,
  type DeviceCode,
  registerRequest,
  requestDeviceCode,
  revokeToken,
} from './deviceGrant'
import type { EncryptedSessionStore } from './EncryptedSessionStore'
import { readReply } from './readReply'
import { type CloudRequest, CloudUnreachable, sendToCloud } from './sendToCloud'

const SHORTEST_POLL_MS = 1000
const SLOW_DOWN_MS = 5000
const USUAL_INTERVAL_S = 5
/**
 * How often in a row the cloud may be out of reach. People take minutes to approve, and a moment without a connection
 * must not send them back to the start.
 */
const MOST_MISSES = 3
const SESSION_ENDED = 'Your session has ended. Sign in again.'

interface CloudAuthDependencies {
  sessionStore: EncryptedSessionStore
  openExternal(address: string): Promise<void>
  sleep(ms: number): Promise<unknown>
  now(): number
}

/** The user cancelled, signed out or began anew: what this sign-in still hears counts no more. */
class Superseded extends Error {}

/** The desktop's account with QuartzMill Cloud, and the only way by which the back end uses it. */
export class CloudAuthController {
  private current: CloudAuthState
  /** Counts the sign-ins: only the latest may change anything. */
  private attempt = 0
  private readonly listeners = new Set<() => void>()

  constructor(private readonly dependencies: CloudAuthDependencies) {
    this.current = this.describe('signed_out')
  }

  state(): CloudAuthState {
    return this.current
  }

  /** The listener hears whenever a session ends or another begins: what was obtained with the earlier one has to go. */
  onSessionEnd(listener: () => void): void {
    this.listeners.add(listener)
  }

  /** Sends a call of the account's. A refused session is forgotten; the reply is given all the same. */
  async request(path: string, init: CloudRequest = {}): Promise<Response> {
    if (!path.startsWith('/') || path.startsWith('//'))
      throw new Error('QuartzMill Cloud request path must be relative.')
    const { accessToken, expiresAt } = this.dependencies.sessionStore.load() ?? {}
    if (!accessToken || !expiresAt)
      throw new Error('Sign in to QuartzMill Cloud before managing connections.')
    if (this.hasPassed(expiresAt)) throw new Error(this.endSession('expired').message)
    const reply = await this.send(accessToken, path, init)
    if (reply.status === 401 && this.holds(accessToken)) this.endSession('signed_out')
    return reply
  }

  /** Finds out whether the stored session is still good. */
  async restore(): Promise<CloudAuthState> {
    const { sessionStore } = this.dependencies
    const record = sessionStore.load()
    if (!record?.accessToken || !record.expiresAt)
      // People may look only now, and have yet to read why their session ended.
      return this.current.message === SESSION_ENDED
        ? this.current
        : this.setState(this.describe('signed_out'))
    const { accessToken, expiresAt, user, device } = record
    if (this.hasPassed(expiresAt)) return this.endSession('expired')
    try {
      const reply = await this.send(accessToken, '/api/v1/devices/current')
      // A proxy that lets nobody through answers with a web page.
      const isFromCloud = reply.ok || reply.status === 401 || (await holdsData(reply))
      if (!this.holds(accessToken)) return this.current
      // A service that restarts or has too much to do says nothing about the session.
      if (!isFromCloud || reply.status === 429 || reply.status >= 500) throw new CloudUnreachable()
      if (!reply.ok) return this.endSession('signed_out')
      const found = await readReply(currentDeviceSchema, reply)
      const { id, email, name } = found.user
      const known = { user: { id, email, ...(name && { name }) }, device: found.device }
      sessionStore.save({ ...record, ...known })
      return this.setState(this.describe('signed_in', known))
    } catch (error) {
      if (!this.holds(accessToken)) return this.current
      return this.setState(this.describe('offline', { user, device, message: failureText(error) }))
    }
  }

  /** Signs in by the browser. Gives how it ended, which may be minutes later. */
  async start(identity: DeviceIdentity): Promise<CloudAuthState> {
    this.attempt += 1
    const attempt = this.attempt
    const check = () => {
      if (attempt !== this.attempt) throw new Superseded()
    }
    try {
      const installationId = this.installationId()
      this.setState(this.describe('requesting'))
      const code = await requestDeviceCode()
      check()
      await registerRequest(code, installationId, identity)
      check()
      await this.showApproval(code)
      check()
      const ended = await this.awaitApproval(code, installationId, identity, check)
      return this.setState(ended)
    } catch (error) {
      if (attempt !== this.attempt) return this.describe('signed_out')
      const status = error instanceof CloudUnreachable ? 'offline' : 'error'
      return this.setState(this.describe(status, { message: failureText(error) }))
    }
  }

  cancel(): CloudAuthState {
    this.attempt += 1
    return this.setState(this.describe('signed_out'))
  }

  /** Signs out at once. The cloud is told, but neither its answer nor its silence keeps anybody signed in. */
  signOut(): CloudAuthState {
    this.attempt += 1
    const token = this.dependencies.sessionStore.load()?.accessToken
    this.forgetSession()
    if (token) endInCloud(token)
    return this.setState(this.describe('signed_out'))
  }

  private async showApproval({ verification_uri_complete, user_code, expires_in }: DeviceCode) {
    const address = URL.canParse(verification_uri_complete) ? new URL(verification_uri_complete) : undefined
    if (!address || !['https:', 'http:'].includes(address.protocol))
      throw new Error('QuartzMill Cloud named no web page for the approval.')
    await this.dependencies.openExternal(address.href)
    const expiresAt = new Date(this.dependencies.now() + expires_in * 1000).toISOString()
    this.setState(this.describe('awaiting_browser', { userCode: user_code, expiresAt }))
  }

  private async awaitApproval(
    code: DeviceCode,
    installationId: string,
    identity: DeviceIdentity,
    check: () => void,
  ): Promise<CloudAuthState> {
    const { sleep, now, sessionStore } = this.dependencies
    const deadline = now() + code.expires_in * 1000
    let waitMs = Math.max(SHORTEST_POLL_MS, (code.interval ?? USUAL_INTERVAL_S) * 1000)
    let misses = 0
    while (now() < deadline) {
      await sleep(waitMs)
      check()
      const grant = await askForToken(code).catch(error => {
        misses += 1
        if (misses > MOST_MISSES || !(error instanceof CloudUnreachable)) throw error
      })
      if (!grant) continue
      misses = 0
      if ('accessToken' in grant) {
        const { accessToken, expiresInMs } = grant
        const expiresAt = new Date(now() + expiresInMs).toISOString()
        try {
          check()
          const device = await bindDevice(accessToken, installationId, identity)
          check()
          sessionStore.save({ installationId, accessToken, expiresAt, device })
          this.tellSessionEnd()
          return this.describe('signed_in', { device })
        } catch (error) {
          endInCloud(accessToken)
          throw error
        }
      }
      check()
      if (grant.refused === 'access_denied') return this.describe('denied')
      if (grant.refused === 'expired_token') return this.describe('expired')
      if (grant.refused === 'slow_down') waitMs += SLOW_DOWN_MS
    }
    return this.describe('expired')
  }

  private installationId(): string {
    const { sessionStore } = this.dependencies
    const known = sessionStore.load()?.installationId
    if (known) return known
    const installationId = randomUUID()
    sessionStore.save({ installationId })
    return installationId
  }

  private hasPassed(time: string): boolean {
    return Date.parse(time) <= this.dependencies.now()
  }

  private send(token: string, path: string, init: CloudRequest = {}): Promise<Response> {
    const headers = { ...init.headers, Authorization: `Bearer ${token}`, Accept: 'application/json' }
    return sendToCloud(path, { ...init, headers })
  }

  private holds(token: string): boolean {
    return this.dependencies.sessionStore.load()?.accessToken === token
  }

  /** Ends a session that the user didn't end, and says so. */
  private endSession(status: 'expired' | 'signed_out'): CloudAuthState {
    this.forgetSession()
    return this.setState(this.describe(status, { message: SESSION_ENDED }))
  }

  private forgetSession(): void {
    this.dependencies.sessionStore.clearSession()
    this.tellSessionEnd()
  }

  private tellSessionEnd(): void {
    for (const listener of this.listeners) listener()
  }

  private describe(status: CloudAuthState['status'], values: Partial<CloudAuthState> = {}): CloudAuthState {
    return { status, storageMode: this.dependencies.sessionStore.mode(), ...values }
  }

  private setState(state: CloudAuthState): CloudAuthState {
    this.current = state
    return state
  }
}

const holdsData = (reply: Response) =>
  reply.json().then(
    () => true,
    () => false,
  )

/** Ends a session in the cloud, whose answer nobody waits for: here the session is over in any case. */
function endInCloud(token: string): void {
  revokeToken(token).catch(error =>
    logMain('warn', 'cloud.account', 'The cloud was not told of the sign-out', {
      error: summarizeError(error),
    }),
  )
}

function failureText(error: unknown): string {
  return error instanceof Error ? error.message : 'QuartzMill could not finish signing in.'
}

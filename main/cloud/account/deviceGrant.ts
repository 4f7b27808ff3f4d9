/*
 * Makes the HTTP calls of an OAuth device sign-in. The device code comes first and goes into both
 * the registration and the token request; the access token that follows authorizes binding the
 * device and, later, signing out. Nothing is stored here, and nothing waits or repeats:
 * askForToken asks once and leaves the pace to its caller. What the cloud issues is checked
 * against a schema before it is handed on.
 */
import { z } from 'zod'
import type { DeviceIdentity } from './desktopDeviceIdentity'
import { readReply } from './readReply'
import { CloudUnreachable, responseError, sendToCloud } from './sendToCloud'

const CLIENT_ID = 'quartzmill-desktop'
const SCOPE = 'quartzmill.desktop'
const DEVICE_GRANT = 'urn:ietf:params:oauth:grant-type:device_code'

const jsonHeaders = { 'Content-Type': 'application/json', Accept: 'application/json' }

/**
 * A lifetime of zero or less fails the parse, so no code or token is accepted that is over on
 * arrival.
 */
const seconds = z.number().positive()
const deviceCodeSchema = z.object({
  device_code: z.string().min(1),
  user_code: z.string().min(1),
  verification_uri_complete: z.string(),
  expires_in: seconds,
  interval: z.number().min(0).optional(),
})
export type DeviceCode = z.output<typeof deviceCodeSchema>

const tokenSchema = z.object({ access_token: z.string().min(1), expires_in: seconds })
const deviceSchema = z.object({ id: z.string(), label: z.string(), platform: z.string() })

export const currentDeviceSchema = z.object({
  user: z.object({ id: z.string(), email: z.email(), name: z.string().nullish() }),
  device: deviceSchema,
})

function post(path: string, body: unknown, headers: Record<string, string> = {}): Promise<Response> {
  return sendToCloud(path, {
    method: 'POST',
    headers: { ...jsonHeaders, ...headers },
    body: JSON.stringify(body),
  })
}

export async function requestDeviceCode(): Promise<DeviceCode> {
  const reply = await post('/api/auth/device/code', { client_id: CLIENT_ID, scope: SCOPE })
  if (!reply.ok) throw new Error('QuartzMill Cloud did not issue a device code.')
  return readReply(deviceCodeSchema, reply)
}

/** Tells the cloud which desktop waits, so that the approval page can name it. */
export async function registerRequest(
  { device_code: deviceCode, user_code: userCode }: DeviceCode,
  installationId: string,
  identity: DeviceIdentity,
): Promise<void> {
  const reply = await post('/api/device-authorizations', {
    deviceCode,
    userCode,
    installationId,
    ...identity,
  })
  if (!reply.ok) throw new Error('QuartzMill Cloud could not register this desktop request.')
}

/**
 * The two shapes are told apart by the property present. A refusal is a value and not an
 * exception, since authorization_pending and slow_down belong to a normal wait.
 */
export type Grant =
  | { accessToken: string; expiresInMs: number }
  | { refused: 'authorization_pending' | 'slow_down' | 'access_denied' | 'expired_token' }

const refusalSchema = z.object({ error: z.string(), error_description: z.string().optional() })
const REFUSALS = ['authorization_pending', 'slow_down', 'access_denied', 'expired_token'] as const

export async function askForToken({ device_code }: DeviceCode): Promise<Grant> {
  const reply = await post('/api/auth/device/token', {
    grant_type: DEVICE_GRANT,
    device_code,
    client_id: CLIENT_ID,
  })
  if (reply.ok) {
    const { access_token, expires_in } = await readReply(tokenSchema, reply)
    // The cloud counts in seconds, the caller in milliseconds: 3600 becomes 3600000.
    return { accessToken: access_token, expiresInMs: expires_in * 1000 }
  }
  // A server failure says nothing of the user's decision, so it counts as no answer and not as a
  // refusal.
  if (reply.status >= 500) throw new CloudUnreachable()
  // A body that isn't JSON becomes undefined and fails the schema, so it ends in the general error
  // below and not in a parse error.
  const told = refusalSchema.safeParse(await reply.json().catch(() => undefined)).data
  // Just the four listed codes are returned. Another one, such as invalid_grant, is thrown with
  // its description, if there is one.
  const refused = REFUSALS.find(known => known === told?.error)
  if (refused) return { refused }
  throw new Error(told?.error_description || 'QuartzMill Cloud rejected the sign-in request.')
}

export async function bindDevice(accessToken: string, installationId: string, identity: DeviceIdentity) {
  const authorization = { Authorization: `Bearer ${accessToken}` }
  const reply = await post('/api/v1/devices', { installationId, ...identity }, authorization)
  if (!reply.ok) throw new Error('QuartzMill Cloud could not bind this approved desktop.')
  return readReply(deviceSchema, reply)
}

/** Ends the session in the cloud as well. */
export async function revokeToken(accessToken: string): Promise<void> {
  const reply = await post('/api/auth/sign-out', {}, { Authorization: `Bearer ${accessToken}` })
  if (!reply.ok) throw await responseError(reply, 'QuartzMill Cloud could not end the session.')
}

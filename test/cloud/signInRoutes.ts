/*
 * Signs a desktop in by way of the browser. The desktop asks for a pair of codes and describes
 * itself, somebody answers on the device page, and meanwhile the desktop polls the token route
 * until there is an answer. The token opens a session without a device, which has to be registered
 * before most other routes accept it. What waits is kept in cloud.authorizations, and what is open
 * in cloud.sessions.
 */
import { randomBytes, randomUUID } from 'node:crypto'
import { browserPage, escapeText } from '../support/site/browserPage'
import { Refusal } from '../support/site/Refusal'
import type { Authorization, Cloud, Routes } from './cloud'
import { refuse } from './refusals'
import { readToken, requireDevice, requireSession } from './sessions'

const CLIENT_ID = 'quartzmill-desktop'
const PLATFORMS = ['darwin', 'win32', 'linux']

/**
 * The token protocol wants the error as a plain string at the top, unlike the nested body that
 * refuse makes.
 */
const grantRefusal = (error: string, error_description?: string) =>
  new Refusal(400, { error, ...(error_description && { error_description }) })

const page = (title: string, body: string) => browserPage('QuartzMill Cloud', title, body)

function findWaiting(cloud: Cloud, userCode: string | null): Authorization {
  const found = [...cloud.authorizations.values()].find(known => known.userCode === userCode)
  // A code whose desktop has not described itself yet counts as unknown, so it can't be approved
  // unseen.
  if (!found?.label) throw new Refusal(404, 'No desktop waits with this code.')
  return found
}

export const signInRoutes: Routes = {
  'POST /api/auth/device/code'(cloud, { body }) {
    const { client_id, scope } = JSON.parse(body.toString())
    if (client_id !== CLIENT_ID) throw grantRefusal('invalid_client')
    if (scope !== 'quartzmill.desktop') throw grantRefusal('invalid_scope')
    // Four bytes give eight hex digits, short enough to compare by eye. The longer device code is
    // the one that the desktop polls with.
    const userCode = randomBytes(4).toString('hex').toUpperCase()
    const deviceCode = randomUUID()
    const expiresAt = Date.now() + cloud.codeSeconds * 1000
    // Stored without a label, which keeps it off the device page for now.
    cloud.authorizations.set(deviceCode, { deviceCode, userCode, expiresAt })
    return {
      body: {
        device_code: deviceCode,
        user_code: userCode,
        verification_uri: `${cloud.url}/device`,
        verification_uri_complete: `${cloud.url}/device?user_code=${userCode}`,
        expires_in: cloud.codeSeconds,
        interval: cloud.pollSeconds,
      },
    }
  },

  'POST /api/device-authorizations'(cloud, { body }) {
    const { deviceCode, userCode, installationId, label, platform } = JSON.parse(body.toString())
    const known = cloud.authorizations.get(deviceCode)
    if (known?.userCode !== userCode) throw refuse(404, 'not_found', 'This code is unknown.')
    if (!installationId || !label || !PLATFORMS.includes(platform))
      throw refuse(400, 'invalid_request', 'The desktop is not described.')
    // From here on the device page finds this sign-in.
    known!.label = label
    return { status: 201, body: {} }
  },

  'GET /device'(cloud, { query }) {
    const waiting = findWaiting(cloud, query.user_code ?? null)
    // Keeps an answer that was given before. Without a preset approval it stays undefined, and the
    // page shows its buttons.
    waiting.answer ??= cloud.approval
    if (waiting.answer) return page('Thank you', '<p>You can close this page.</p>')
    return page(
      `Let ${waiting.label} into your account?`,
      `<p>It shows the code <b>${escapeText(waiting.userCode)}</b>.</p>
       <form method="post"><input type="hidden" name="user_code" value="${waiting.userCode}">
       <button name="answer" value="approve">Approve</button> <button name="answer" value="deny">Deny</button></form>`,
    )
  },

  'POST /device'(cloud, { body }) {
    const form = new URLSearchParams(body.toString())
    // Whatever isn't exactly approve denies, a missing field included.
    findWaiting(cloud, form.get('user_code')).answer = form.get('answer') === 'approve' ? 'approve' : 'deny'
    return page('Thank you', '<p>You can close this page.</p>')
  },

  'POST /api/auth/device/token'(cloud, { body }) {
    const { grant_type, device_code, client_id } = JSON.parse(body.toString())
    if (grant_type !== 'urn:ietf:params:oauth:grant-type:device_code')
      throw grantRefusal('unsupported_grant_type')
    const waiting = cloud.authorizations.get(device_code)
    if (!waiting || client_id !== CLIENT_ID) throw grantRefusal('invalid_grant', 'This code is unknown.')
    if (waiting.expiresAt <= Date.now()) throw grantRefusal('expired_token')
    // The sign-in stays in place here, so the desktop can ask again after its interval.
    if (!waiting.answer) throw grantRefusal('authorization_pending')
    // Either answer uses up the code: one more request with it, even after a denial, gets
    // invalid_grant.
    cloud.authorizations.delete(device_code)
    if (waiting.answer === 'deny') throw grantRefusal('access_denied')
    const access_token = randomUUID()
    // With sessionSeconds at 3600, the session ends an hour from now. Until it has a device,
    // requireDevice refuses it with 403.
    cloud.sessions.set(access_token, { expiresAt: Date.now() + cloud.sessionSeconds * 1000 })
    return { body: { access_token, token_type: 'Bearer', expires_in: cloud.sessionSeconds } }
  },

  'POST /api/v1/devices'(cloud, asked) {
    const session = requireSession(cloud, asked)
    const { installationId, label, platform } = JSON.parse(asked.body.toString())
    // An installation that signs in again keeps its device id, and with it the label and platform
    // that it gave first.
    const known = cloud.devices.find(device => device.installationId === installationId)
    const device = known ?? { id: randomUUID(), installationId, label, platform }
    if (!known) cloud.devices.push(device)
    // Changes the very object in cloud.sessions, so the next request with this token has its
    // device.
    session.device = device
    return { status: 201, body: device }
  },

  'GET /api/v1/devices/current'(cloud, asked) {
    const { id, label, platform } = requireDevice(cloud, asked)
    return { body: { user: cloud.user, device: { id, label, platform } } }
  },

  'POST /api/auth/sign-out'(cloud, asked) {
    requireSession(cloud, asked)
    // Removes just this session; the device stays listed for the next sign-in.
    cloud.sessions.delete(readToken(asked))
    return { body: { success: true } }
  },

  'GET /connections': cloud => {
    const rows = cloud.connections.map(({ displayName, status }) => `<li>${displayName}: ${status}</li>`)
    return page('Connections', `<ul>${rows.join('')}</ul>`)
  },
}

/*
 * Runs the account controller against a test cloud, with a real session file in a temporary folder
 * and a clock that the tests control. Each call of startDesktop builds a new controller over the
 * same file, which stands for a restart: what the new one knows has come from the disk or from the
 * cloud. Tests script the cloud's answers with cloud.on, and hold requests back to let a
 * cancellation or a new sign-in come in between.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestCloud } from '../../../test/cloud/openTestCloud'
import { openTestStore } from '../../store/testing/openTestStore'
import { CloudAuthController } from './CloudAuthController'
import { createPlatformSessionStore } from './createPlatformSessionStore'

const keyStore = { works: true }
// Reversing the bytes is enough to keep the token from standing readable in the file, and it can
// be undone. Buffer.from copies first, because reverse works in place and would change the
// caller's bytes. keyStore is read at each call, so a test can switch it off midway.
vi.mock('../../../platform/textProtection', () => ({
  canProtectText: () => keyStore.works,
  protectText: (text: string) => Buffer.from(text).reverse(),
  unprotectText: (bytes: Buffer) => Buffer.from(bytes).reverse().toString(),
}))

const identity = { label: 'Desk', platform: 'linux' }
const PULL = '/api/v1/connections'
let file: string

beforeEach(() => {
  keyStore.works = true
  openTestStore()
  const folder = mkdtempSync(join(tmpdir(), 'quartzmill-session-'))
  file = join(folder, 'cloud', 'session.bin')
  onTestFinished(() => rmSync(folder, { recursive: true }))
})

/** A start of the application. Its clock goes on while it waits, and only then. */
function startDesktop() {
  const clock = { now: Date.now(), waits: [] as number[], onWait: () => {} }
  const controller = new CloudAuthController({
    sessionStore: createPlatformSessionStore(file),
    // Fetching the page takes the place of the browser. It is awaited, so the page has answered
    // before the polling starts.
    openExternal: async address => void (await fetch(address)),
    // No time really passes. Moving the clock on is what brings the polling loop to its deadline.
    async sleep(ms) {
      clock.waits.push(ms)
      clock.now += ms
      clock.onWait()
    },
    now: () => clock.now,
  })
  return { controller, clock }
}

test('somebody signs in by the browser, is known after a restart, and signs out without the cloud', async () => {
  const cloud = await openTestCloud({ approval: 'approve' })
  const { controller } = startDesktop()
  expect(await controller.restore()).toEqual({ status: 'signed_out', storageMode: 'persistent' })
  await expect(controller.request(PULL)).rejects.toThrow('Sign in to QuartzMill Cloud before managing')
  expect(cloud.requests).toEqual([])

  expect(await controller.start(identity)).toMatchObject({ status: 'signed_in', device: identity })
  const stored = readFileSync(file, 'utf8')
  const [token] = cloud.sessions.keys()
  expect(stored).not.toContain(token)
  // Windows tells by a file's mode only whether it may be written.
  expect(statSync(file).mode & 0o777).toBe(process.platform === 'win32' ? 0o666 : 0o600)

  const next = startDesktop().controller
  expect(await next.restore()).toMatchObject({ status: 'signed_in', user: cloud.user })
  expect((await next.request(PULL)).ok).toBe(true)
  // The first address begins with a slash too, but names another host, to which the session's
  // token would be sent.
  for (const address of ['//elsewhere.example/x', 'https://elsewhere.example'])
    await expect(next.request(address)).rejects.toThrow('must be relative')

  const held = cloud.hold('POST /api/auth/sign-out')
  expect(next.signOut().status).toBe('signed_out')
  await expect(next.request(PULL)).rejects.toThrow('Sign in')
  await held.arrived
  held.release()
  await expect.poll(() => cloud.sessions.size).toBe(0)
  // Signing out keeps the installation id, so the cloud knows this desktop again and lists no
  // second device.
  await startDesktop().controller.start(identity)
  expect(cloud.devices).toHaveLength(1)
})

// For the code that is never answered, the first wait is 1000 ms. One slow_down adds 5000, so the
// next waits take 6000 each. The clock then stands at 1, 7 and 13 seconds, and 13 is past the 12
// that the code lasts. The sign-in that is cut off ends with the fourth miss in a row.
test.each([
  { what: 'denied', approval: 'deny' as const, ends: { status: 'denied' } },
  { what: 'never answered', ends: { status: 'expired' }, codeSeconds: 12, waits: [1000, 6000, 6000] },
  {
    what: 'refused for another reason',
    token: { status: 400, body: { error: 'invalid_grant', error_description: 'Ask your administrator.' } },
    ends: { status: 'error', message: 'Ask your administrator.' },
  },
  {
    what: 'met by the login page of a network',
    token: { status: 200, body: '<title>Log in</title>' },
    ends: { status: 'error', message: 'QuartzMill Cloud answered with a web page instead of data.' },
  },
  {
    what: 'cut off',
    token: 'break' as const,
    ends: {
      status: 'offline',
      message: 'QuartzMill Cloud is unavailable. Check your connection and try again.',
    },
  },
])('a sign-in that is $what', async ({ approval, codeSeconds = 600, token, waits, ends }) => {
  const cloud = await openTestCloud({ approval, codeSeconds })
  if (waits) cloud.on('POST /api/auth/device/token', { status: 400, body: { error: 'slow_down' } }, 1)
  if (token) cloud.on('POST /api/auth/device/token', token)
  const { controller, clock } = startDesktop()
  expect(await controller.start(identity)).toEqual({ storageMode: 'persistent', ...ends })
  if (waits) expect(clock.waits).toEqual(waits)
  expect((await controller.restore()).status).toBe('signed_out')
})

test.each(['break' as const, { status: 503, body: 'Restarting' }])(
  'an approval that is asked for during a hiccup (%j) still comes',
  async hiccup => {
    const cloud = await openTestCloud({ approval: 'approve' })
    // Two misses in a row stay within the three that are allowed, and the next poll gets the
    // token.
    cloud.on('POST /api/auth/device/token', hiccup, 2)
    expect((await startDesktop().controller.start(identity)).status).toBe('signed_in')
  },
)

test('a sign-in that was cancelled stays so, even if the approval was on its way', async () => {
  const cloud = await openTestCloud({ approval: 'approve' })
  const { controller } = startDesktop()
  const held = cloud.hold('POST /api/v1/devices')
  const signingIn = controller.start(identity)
  await held.arrived
  // Cancelling raises the attempt number. When the held request is answered, the sign-in finds
  // itself superseded, stores nothing and has the token it was given revoked.
  controller.cancel()
  held.release()
  expect((await signingIn).status).toBe('signed_out')
  expect(await controller.restore()).toMatchObject({ status: 'signed_out' })
  await expect.poll(() => cloud.sessions.size).toBe(0)
})

// A 403 counts as the cloud's own word only if its body is JSON. With a web page it may come from
// a proxy, so the session is kept and the state is merely offline.
test.each([
  { status: 503, left: 'offline' },
  { status: 429, left: 'offline' },
  { status: 401, left: 'signed_out' },
  { status: 403, body: { error: { message: 'This device was removed.' } }, left: 'signed_out' },
  { status: 403, body: '<h1>Blocked by your company</h1>', left: 'offline' },
  { status: 307, left: 'offline' },
])('a device check answered with $status and $body', async ({ status, body, left }) => {
  const cloud = await openTestCloud({ approval: 'approve' })
  const { controller } = startDesktop()
  await controller.start(identity)
  // The answer is given once, so that the restart below meets the cloud's usual one and shows
  // whether the session was kept on disk.
  cloud.on('GET /api/v1/devices/current', { status, body, headers: { location: '/login' } }, 1)
  expect((await controller.restore()).status).toBe(left)
  expect(cloud.asked('GET /login')).toEqual([])
  expect((await startDesktop().controller.restore()).status).toBe(
    left === 'offline' ? 'signed_in' : 'signed_out',
  )
})

test('an answer to an earlier session leaves the new one alone', async () => {
  const cloud = await openTestCloud({ approval: 'approve' })
  const { controller } = startDesktop()
  await controller.start(identity)
  const late = [cloud.hold(`GET ${PULL}`), cloud.hold('GET /api/v1/devices/current')]
  const answers = [controller.request(PULL), controller.restore()]
  await Promise.all(late.map(({ arrived }) => arrived))
  controller.signOut()
  await expect.poll(() => cloud.sessions.size).toBe(0)
  await controller.start(identity)
  // Both answers belong to the first token. The controller compares it with the one stored now,
  // finds another, and leaves the new session alone.
  for (const { release } of late) release()
  await Promise.all(answers)
  expect((await controller.restore()).status).toBe('signed_in')
  cloud.sessions.clear()
  expect((await controller.request(PULL)).status).toBe(401)
  expect(controller.state().status).toBe('signed_out')
})

test('a session that runs out ends, one that cannot be read is none, and without a key store it stays in memory', async () => {
  const cloud = await openTestCloud({ approval: 'approve', sessionSeconds: 60 })
  const { controller, clock } = startDesktop()
  await controller.start(identity)
  // The expiry was reckoned from this same clock. A session counts as over at the very moment of
  // its expiry, not only after it.
  clock.now += 60_000
  await expect(controller.request(PULL)).rejects.toThrow('Sign in')
  const ended = { status: 'expired', message: 'Your session has ended. Sign in again.' }
  // The refused request has already cleared the session. Restoring still gives the reason, however
  // often it is asked, until something else changes the state.
  for (let times = 0; times < 2; times++) expect(await controller.restore()).toMatchObject(ended)

  await controller.start(identity)
  writeFileSync(file, 'from another machine')
  expect((await startDesktop().controller.restore()).status).toBe('signed_out')

  keyStore.works = false
  const kept = startDesktop().controller
  await kept.start(identity)
  expect(await kept.restore()).toMatchObject({ status: 'signed_in', storageMode: 'session-only' })
  expect((await startDesktop().controller.restore()).status).toBe('signed_out')
  // The first two sign-ins shared one installation id. The unreadable file was removed and the id
  // with it, so the third registered a new device.
  expect(cloud.devices).toHaveLength(2)
})

test('a cloud that never answers is given up, and leaves the session as it was', async () => {
  const cloud = await openTestCloud({ approval: 'approve' })
  const { controller } = startDesktop()
  await controller.start(identity)
  const limit = AbortSignal.timeout
  // Time limits shrink to a five-hundredth, so 30 seconds would become 60 ms. The original is kept
  // in limit, since calling the spied method here would recurse.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(ms => limit(ms / 500))
  onTestFinished(() => void vi.restoreAllMocks())
  cloud.hold('GET /api/v1/devices/current')
  expect(await controller.restore()).toMatchObject({ status: 'offline', device: identity })
})

/*
 * Sends requests through `requestProvider` to a site that serves prepared replies in order, then
 * compares the answer or error and the number of requests that arrived. Signing, slots, retries
 * and error messages run together as they do in use. Only `sleep` is replaced: it returns at once,
 * and its recorded calls tell how long each wait would have been.
 */
import { gzipSync } from 'node:zlib'
import { beforeEach, expect, test, vi } from 'vitest'
import { type ServedReply, serveReplies } from '../../test/support/serveReplies'
import { inBackground } from './background'
import { SyncCancelled } from './errors'
import { type ProviderRequest, requestProvider } from './requestProvider'
import { sleep } from './sleep'

// With `spy`, the module keeps its real code and its calls are recorded. The cancellation tests
// need that real code back.
vi.mock('./sleep', { spy: true })
const waits = () => vi.mocked(sleep).mock.calls.map(([ms]) => ms)

// The reset also forgets earlier calls, so `waits` counts those of the current test alone.
beforeEach(() => void vi.mocked(sleep).mockReset().mockResolvedValue())

const call: Omit<ProviderRequest, 'sign'> = {
  timeoutMs: 5_000,
  authErrorMessage: 'Reconnect.',
  failureMessage: (status, text) => `Failed with ${status}: ${text}`,
}
const ask = (url: string, options?: Partial<ProviderRequest>) => {
  // The scheme matters: a refused "Bearer" token would be taken for a lease, and the request would
  // be signed and sent once more.
  const sign = () => ({ url, authorization: { authorization: 'Basic abc' } })
  return requestProvider('jira', { connection: { baseUrl: url } }, { sign, ...call, ...options })
}
const ok: ServedReply = { body: { ok: true } }
/**
 * The header has no effect here, since a wait is taken from `retry-after` for a 429 alone.
 */
const busy: ServedReply = { status: 503, headers: { 'retry-after': '7' }, body: 'busy' }
const limited: ServedReply = { status: 429, headers: { 'retry-after': '7' } }

interface Case {
  name: string
  replies: ServedReply[]
  options?: Partial<ProviderRequest>
  answer?: unknown
  /**
   * A part of the message is enough, as `toThrow` looks for the text within it.
   */
  error?: string
  /** How many of the replies are asked for; all of them when absent. */
  asked?: number
}

// Many rows end with an `ok` that must stay unused: a repetition that shouldn't happen would fetch
// it and succeed. Four attempts are the limit, so the fifth reply after three `busy` and a 500 is
// never asked for. With `sendOnce`, a 429 is repeated because the provider turned the request
// away, but a 503 or a broken connection is not. A `retry-after` of 1200 seconds is 1_200_000 ms,
// above the 60_000 a person is made to wait, and is told as 20 minutes.
test.each<Case>([
  { name: 'yields the JSON of a good answer', replies: [ok], answer: { ok: true } },
  {
    name: 'unpacks a compressed answer',
    replies: [{ headers: { 'content-encoding': 'gzip' }, body: gzipSync('{"ok":true}') }],
    answer: { ok: true },
  },
  { name: 'yields nothing for 204', replies: [{ status: 204 }] },
  {
    name: 'leaves a body unread that says nothing',
    replies: [{ body: 'no JSON' }],
    options: { emptyResponse: true },
  },
  {
    name: 'tries again after trouble on the way',
    replies: [{ fault: 'closed' }, { fault: 'broken', body: { half: 'of it' } }, { body: 'no JSON' }, ok],
    answer: { ok: true },
  },
  {
    name: 'tries again when the headers or the rest of a body are late',
    replies: [{ fault: 'silent' }, { fault: 'stalled', body: { half: 'of it' } }, ok],
    options: { timeoutMs: 1000 },
    answer: { ok: true },
  },
  {
    name: 'gives up with what the fourth reply said',
    replies: [busy, busy, busy, { status: 500, body: 'down' }, ok],
    error: 'Failed with 500: down',
    asked: 4,
  },
  {
    name: 'says so when a login page or the like comes each time',
    replies: Array<ServedReply>(4).fill({ body: '<html>' }),
    error: 'Jira answered with a web page instead of data.',
  },
  {
    name: 'takes a refusal of the request at its word',
    replies: [{ status: 404, body: 'gone' }, ok],
    error: 'Failed with 404: gone',
    asked: 1,
  },
  {
    name: 'never carries the credentials along a redirect',
    replies: [{ status: 302, headers: { location: '/elsewhere' } }, ok],
    error: 'Failed with 302: ',
    asked: 1,
  },
  {
    name: 'never repeats refused credentials',
    replies: [{ status: 401 }, ok],
    error: 'Reconnect.',
    asked: 1,
  },
  {
    name: 'takes a missing permission for what it is',
    replies: [{ status: 403, body: 'not yours' }, ok],
    error: 'Failed with 403: not yours',
    asked: 1,
  },
  {
    name: 'sees a refusal under a good status',
    replies: [{ headers: { 'x-reason': 'AUTHENTICATED_FAILED' }, body: [] }, ok],
    options: { isRefusal: (_, headers) => headers['x-reason'] === 'AUTHENTICATED_FAILED' },
    error: 'Reconnect.',
    asked: 1,
  },
  {
    name: 'lets nobody sit out the rest of an hour',
    replies: [{ status: 429, headers: { 'retry-after': '1200' }, body: 'Budget spent.' }],
    error: 'Failed with 429: Budget spent. Try again in 20 minutes.',
  },
  {
    name: 'sends a creation again after a rate limit',
    replies: [limited, ok],
    options: { sendOnce: true },
    answer: { ok: true },
  },
  {
    name: 'does not send a creation again that may have arrived',
    replies: [{ fault: 'closed' }, ok],
    options: { sendOnce: true },
    error: "Jira can't be reached (the connection broke).",
    asked: 1,
  },
  {
    name: 'does not send a creation again that a server stumbled over',
    replies: [busy, ok],
    options: { sendOnce: true },
    error: 'Failed with 503: busy',
    asked: 1,
  },
  {
    name: 'counts a creation as done once the provider said yes',
    replies: [{ status: 201, fault: 'broken', body: { id: '10001' } }, ok],
    options: { sendOnce: true },
    asked: 1,
  },
])('$name', async ({ replies, options, answer, error, asked = replies.length }) => {
  const site = await serveReplies(replies)
  const answered = ask(`${site.url}/rest`, options)
  if (error) await expect(answered).rejects.toThrow(error)
  else expect(await answered).toEqual(answer)
  // Too few requests would mean a missing retry, too many a forbidden one.
  expect(site.asked).toHaveLength(asked)
})

test('sends the body as JSON, with the credentials', async () => {
  const site = await serveReplies([ok])
  await ask(`${site.url}/rest?a=1`, { method: 'PUT', body: '{"a":1}' })
  expect(site.asked).toMatchObject([
    {
      method: 'PUT',
      path: '/rest?a=1',
      body: '{"a":1}',
      headers: { accept: 'application/json', authorization: 'Basic abc', 'content-type': 'application/json' },
    },
  ])
})

test('sends no credentials over an address that others can read', async () => {
  // The address is checked in `prepare`, before anything is sent, so no server has to exist for
  // it.
  await expect(ask('http://jira.example/rest')).rejects.toThrow(
    'Jira is connected by an address without HTTPS.',
  )
})

test('signs each attempt with what counts then, since waits may outlast a lease', async () => {
  // With nothing left and no reset time, this reply pauses the site's syncs for a second.
  const spent = { headers: { 'x-ratelimit-remaining': '0' }, body: {} }
  const site = await serveReplies([spent, limited, { ...ok, headers: { 'x-ratelimit-remaining': '90' } }])
  let lease = 1
  const sign = () => ({ url: site.url, authorization: { authorization: `Bearer ${lease}` } })
  // Each wait uses up a lease, so the number in the token tells how many waits came before the
  // signing.
  vi.mocked(sleep).mockImplementation(async () => void lease++)
  await ask(site.url, { sign })
  // The first call was a person's and went out as "Bearer 1". This one first waits out the pause
  // and signs with 2, then meets the 429, waits again and signs with 3.
  await inBackground(new AbortController().signal, () => ask(site.url, { sign }))
  expect(site.asked.map(({ headers }) => headers.authorization)).toEqual(['Bearer 1', 'Bearer 2', 'Bearer 3'])

  const refused = async () => Promise.reject(new Error('No lease.'))
  await expect(ask(site.url, { sign: refused })).rejects.toThrow('No lease.')
  // A failure to sign is final: no fourth request arrives, and no wait raises the lease.
  expect([site.asked.length, lease]).toEqual([3, 3])
})

test('a creation is tried again while no connection can be made', async () => {
  // A connection that is refused fails in the "connect" call, before anything was sent, so even a
  // creation may be repeated. Three waits mean four attempts.
  const refused = ask('http://127.0.0.1:1/', { method: 'POST', sendOnce: true })
  await expect(refused).rejects.toThrow("Jira can't be reached (nobody answers there).")
  expect(waits()).toHaveLength(3)
})

test('waits twice as long each time', async () => {
  const site = await serveReplies([busy, { fault: 'closed' }, busy, ok])
  await ask(site.url)
  // The remainder taken off is the random part of 0 to 99 ms, so that 1042 counts as 1000.
  expect(waits().map(ms => ms - (ms % 100))).toEqual([500, 1000, 2000])
})

// A date that has passed gives a negative wait, which is raised to 0.
test.each([
  { told: '7', ms: 7000 },
  { told: 'Wed, 21 Oct 2015 07:28:00 GMT', ms: 0 },
])('waits as a rate limit says: $told', async ({ told, ms }) => {
  const site = await serveReplies([{ status: 429, headers: { 'retry-after': told } }, ok])
  await ask(site.url)
  // The wait is compared exactly, since no random part is added to what the provider asked for.
  expect(waits()).toEqual([ms])
})

// The signal has to work in three places: in `sleep`, in the request until its headers come, and
// while the body is read.
test.each<{ name: string; reply: ServedReply }>([
  { name: 'during a wait', reply: { status: 429, headers: { 'retry-after': '60' } } },
  { name: 'before the headers', reply: { fault: 'silent' } },
  { name: 'in the middle of a body', reply: { fault: 'stalled', body: { half: 'of it' } } },
])('a cancelled request ends at once, $name', async ({ reply }) => {
  const { sleep: realSleep } = await vi.importActual<typeof import('./sleep')>('./sleep')
  // The replaced `sleep` would return at once, whether or not anything was cancelled, and so prove
  // nothing about a wait that is cut short.
  vi.mocked(sleep).mockImplementation(realSleep)
  const site = await serveReplies([reply])
  const controller = new AbortController()
  const answered = inBackground(controller.signal, () => ask(site.url))
  const cancelled = expect(answered).rejects.toThrow(new SyncCancelled())
  // The abort comes only after the request has arrived. Earlier, the check at the start of the
  // loop could end it with nothing sent.
  await expect.poll(() => site.asked).toHaveLength(1)
  controller.abort()
  await cancelled
  // A cancelled request must not be taken for trouble on the way and sent again.
  expect(site.asked).toHaveLength(1)
})

/*
 * Runs requests against a key store that is closed at first, or that refuses. The mock keeps its
 * state in `keyStore`, which the tests change and read directly. The first test checks that work
 * needing a stored secret waits without blocking the process, the second that a locked store is
 * reported as an error and not as lost credentials.
 */
import { existsSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { KeyStoreLocked } from '../../../platform/KeyStoreLocked'
import { cloudRequests } from '../../../shared/cloud/cloudAccount'
import { connectionRequests } from '../../../shared/connections/connections'
import { jiraRequests } from '../../../shared/jira/jira'
import { speechRequests } from '../../../shared/standups/speech'
import { syncRequests } from '../../../shared/sync/sync'
import { openTestSpeech } from '../../../test/speech/openTestSpeech'
import { connectTestWorkspace } from '../../atlassian/testing'
import { sessionFile } from '../../cloud/account/createPlatformSessionStore'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask } from '../testing'
import { openSecrets } from './openSecrets'

/** A key store whose owner is asked for a password. */
const keyStore = vi.hoisted(() => ({
  isOpen: true,
  hasHeldUp: false,
  // Does nothing until `fetchKey` is called, which puts in the function that opens the store and
  // settles its promise.
  open: () => {},
  refusal: undefined as Error | undefined,
}))
vi.mock('../../../platform/textProtection', () => {
  // Wraps each operation on protected text, so that one made too early is noted in `hasHeldUp`
  // even if its caller goes on as usual.
  const whileOpen =
    <Input, Output>(work: (input: Input) => Output) =>
    (input: Input) => {
      // Reading while the key store is closed stops the whole process until the password is there.
      keyStore.hasHeldUp ||= !keyStore.isOpen
      if (keyStore.refusal) throw keyStore.refusal
      return work(input)
    }
  return {
    fetchKey: () =>
      new Promise<void>(resolve => {
        keyStore.open = () => {
          keyStore.isOpen = true
          resolve()
        }
      }),
    canProtectText: whileOpen(() => true),
    protectText: whileOpen((text: string) => Buffer.from(`protected ${text}`)),
    unprotectText: whileOpen((bytes: Buffer) => bytes.toString().slice('protected '.length)),
  }
})

const lost = async () => (await ask(connectionRequests.connectionsList)).filter(each => each.accessLost)

beforeEach(() => void openTestStore())

test('until the key store answers, nothing counts as lost, and what needs a secret waits', async () => {
  const { site, connection } = await connectTestWorkspace()
  const speech = await openTestSpeech()
  const connectSpeech = () => ask(speechRequests.deepgramConnect, { apiKey: speech.apiKey })
  await connectSpeech()
  speech.requests = []
  // A stored session gives the account request something to unprotect. It is written before the
  // store closes, as are the secrets of both connections.
  writeFileSync(sessionFile(), `protected ${JSON.stringify({ installationId: 'this one' })}`)
  keyStore.isOpen = false
  // Not awaited here: it can't finish before `keyStore.open()` is called below.
  const opening = openSecrets()
  expect(await lost()).toEqual([])

  const projects = ask(jiraRequests.jiraRefreshProjects)
  const account = ask(cloudRequests.cloudAuthState)
  const { email, apiToken = '' } = site.account
  const renewed = ask(jiraRequests.jiraConnect, { site: site.url, email, apiToken })
  const spoken = connectSpeech()
  // Both connects bring their own credentials, so testing them needs no key and the requests go
  // out at once. Only storing the result has to wait.
  await expect.poll(() => site.asked(/myself/)).toHaveLength(1)
  await expect.poll(() => speech.requests.length).toBeGreaterThan(0)
  // Refreshing the projects needs the stored token, so the site hasn't been asked for them yet.
  expect(site.asked(/project/)).toEqual([])

  keyStore.open()
  await opening
  expect(await projects).toHaveLength(1)
  expect(await account).toMatchObject({ status: 'signed_out', storageMode: 'persistent' })
  // The session file is still there: waiting for the key didn't cost the stored session.
  expect(existsSync(sessionFile())).toBe(true)
  expect(await renewed).toMatchObject({ id: connection.id })
  await spoken
  // Nothing touched protected text while the store was closed.
  expect(keyStore.hasHeldUp).toBe(false)
  expect(await lost()).toEqual([])
})

test('whoever asks for a sync hears of a locked key store, and no connection counts as lost for it', async () => {
  await connectTestWorkspace()
  // From here on, each use of protected text throws this error, which `hasLostAccess` takes as a
  // secret that is still held.
  keyStore.refusal = new KeyStoreLocked('dismissed')
  await expect(ask(jiraRequests.jiraSync)).rejects.toThrow("Your system's key store is locked")
  // Unlike `jiraSync`, which rejects, this request resolves and carries the failure in the
  // provider's status.
  const { lostConnectionIds, providers } = await ask(syncRequests.syncNow)
  expect(lostConnectionIds).toEqual([])
  expect(providers).toContainEqual(
    expect.objectContaining({
      errorMessage: expect.stringContaining('Unlock it and start QuartzMill again.'),
    }),
  )
  expect(await lost()).toEqual([])
})

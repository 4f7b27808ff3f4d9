import { existsSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { cloudRequests } from '../../../shared/cloud/cloudAccount'
import { connectionRequests } from '../../../shared/connections/connections'
import { jiraRequests } from '../../../shared/jira/jira'
import { connectTestWorkspace } from '../../atlassian/testing'
import { sessionFile } from '../../cloud/account/createPlatformSessionStore'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask } from '../testing'
import { openSecrets } from './openSecrets'

/** A key store whose owner is asked for a password. */
const keyStore = vi.hoisted(() => ({ isOpen: true, open: () => {} }))
vi.mock('../../../platform/textProtection', () => {
  const whileOpen =
    <Input, Output>(work: (input: Input) => Output) =>
    (input: Input) => {
      if (!keyStore.isOpen) throw new Error('locked')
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
    canProtectText: () => keyStore.isOpen,
    protectText: whileOpen((text: string) => Buffer.from(`protected ${text}`)),
    unprotectText: whileOpen((bytes: Buffer) => bytes.toString().slice('protected '.length)),
  }
})

beforeEach(() => void openTestStore())

test('until the key store answers, nothing counts as lost, and what needs a secret waits', async () => {
  const { site, connection } = await connectTestWorkspace()
  writeFileSync(sessionFile(), `protected ${JSON.stringify({ installationId: 'this one' })}`)
  keyStore.isOpen = false
  const opening = openSecrets()
  const lost = async () => (await ask(connectionRequests.connectionsList)).filter(each => each.accessLost)
  expect(await lost()).toEqual([])

  const projects = ask(jiraRequests.jiraRefreshProjects)
  const account = ask(cloudRequests.cloudAuthState)
  const { email, apiToken = '' } = site.account
  const renewed = ask(jiraRequests.jiraConnect, { site: site.url, email, apiToken })
  await expect.poll(() => site.asked(/myself/)).toHaveLength(1)
  expect(site.asked(/project/)).toEqual([])

  keyStore.open()
  await opening
  expect(await projects).toHaveLength(1)
  expect(await account).toMatchObject({ status: 'signed_out', storageMode: 'persistent' })
  expect(existsSync(sessionFile())).toBe(true)
  expect(await renewed).toMatchObject({ id: connection.id })
  expect(await lost()).toEqual([])
})

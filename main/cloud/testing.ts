import { onTestFinished, vi } from 'vitest'
import type { Cloud, CloudData } from '../../test/cloud/cloud'
import { openTestCloud } from '../../test/cloud/openTestCloud'
import { makeTestBrowser } from '../../test/support/testBrowser'
import { getCloudAuthController } from './account/getCloudAuthController'

/** A cloud whose account this desktop is signed in to while the test runs. */
export async function signInToTestCloud(data?: Partial<CloudData>): Promise<Cloud> {
  const browser = makeTestBrowser()
  const cloud = await openTestCloud({ approval: 'approve', ...data })
  vi.stubEnv('PATH', browser.PATH)
  onTestFinished(() => {
    getCloudAuthController().signOut()
    browser.remove()
  })
  const { status, message } = await getCloudAuthController().start({ label: 'Desk', platform: 'linux' })
  if (status !== 'signed_in') throw new Error(`The sign-in ended as ${status}. ${message ?? ''}`)
  return cloud
}

import { onTestFinished } from 'vitest'
import type { Cloud, CloudData } from '../../test/cloud/cloud'
import { openTestCloud } from '../../test/cloud/openTestCloud'
import { getCloudAuthController } from './account/getCloudAuthController'

/** A cloud whose account this desktop is signed in to while the test runs. */
export async function signInToTestCloud(data?: Partial<CloudData>): Promise<Cloud> {
  const cloud = await openTestCloud({ approval: 'approve', ...data })
  onTestFinished(() => void getCloudAuthController().signOut())
  const { status, message } = await getCloudAuthController().start({ label: 'Desk', platform: 'linux' })
  if (status !== 'signed_in') throw new Error(`The sign-in ended as ${status}. ${message ?? ''}`)
  return cloud
}

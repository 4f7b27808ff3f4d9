/*
 * Checks two limits on the use of a lease, the end of the session and the clock, against a test
 * cloud with a GitLab connection assigned to the default workspace.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { connectTestGitLab } from '../../gitlab/testing'
import { openTestStore } from '../../store/testing/openTestStore'
import { getCloudAuthController } from '../account/getCloudAuthController'
import { signInToTestCloud } from '../testing'
import { getCloudLeaseClient } from './getCloudLeaseClient'

test('a lease that was under way at the sign-out is used by nobody', async () => {
  openTestStore()
  const cloud = await signInToTestCloud()
  const { site } = await connectTestGitLab()
  cloud.connectGitLab(cloud.setup.addWorkspace('default', 'Ferries'), site)
  const held = cloud.hold(/credential-lease/)
  const leased = (await getCloudLeaseClient()).access('default', 'gitlab-read')
  // Attached before the reply is let go, so that the rejection finds a handler waiting.
  const refused = expect(leased).rejects.toThrow('Sign in to QuartzMill Cloud')
  await held.arrived
  // The sign-out comes while the lease request is held, so the reply arrives after the client's
  // maps were replaced.
  getCloudAuthController().signOut()
  held.release()
  await refused
})

test('a lease is good for its hour also where the clock is an hour ahead', async () => {
  openTestStore()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  // The test's cloud goes by the same clock, so a lease that ends now stands for one that has an hour left.
  const cloud = await signInToTestCloud({ leaseSeconds: 0 })
  const { site } = await connectTestGitLab()
  cloud.connectGitLab(cloud.setup.addWorkspace('default', 'Ferries'), site)
  const client = await getCloudLeaseClient()
  const lease = await client.access('default', 'gitlab-read')
  // By the computer's own clock the lease has nothing left and would be renewed; by the cloud's it
  // is still good.
  expect(await client.access('default', 'gitlab-read')).toEqual(lease)
})

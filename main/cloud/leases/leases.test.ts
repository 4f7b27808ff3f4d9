import { expect, test } from 'vitest'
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
  const refused = expect(leased).rejects.toThrow('Sign in to QuartzMill Cloud')
  await held.arrived
  getCloudAuthController().signOut()
  held.release()
  await refused
})

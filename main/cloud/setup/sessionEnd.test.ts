/*
 * Runs setup sync against a test cloud whose replies can be held back or made to fail, to check
 * what happens when the session or the connection breaks off. The tests look at the status that is
 * returned and at the requests that the cloud was asked.
 */
import { expect, test } from 'vitest'
import { openTestStore } from '../../store/testing/openTestStore'
import { getCloudAuthController } from '../account/getCloudAuthController'
import { signInToTestCloud } from '../testing'
import { adoptCloudSetupWorkspace, getCloudSetupSyncStatus, syncCloudSetupNow } from './setupSync'

test('a sync ends with its session, whoever signs in next', async () => {
  openTestStore()
  const cloud = await signInToTestCloud()
  cloud.setup.addWorkspace('elsewhere', 'Ferries')
  const held = cloud.hold('GET /api/sync/v2/pull')
  const syncing = syncCloudSetupNow()
  // Waits until the pull has reached the cloud, so that signing out surely falls in the middle of
  // the sync.
  await held.arrived
  const account = getCloudAuthController()
  account.signOut()
  await account.start({ label: 'Desk', platform: 'linux' })
  held.release()
  expect((await syncing).status).toBe('signed_out')
  // The one request is the held pull itself: after its release the old sync asked for nothing
  // more, although a new session was open by then.
  expect(cloud.asked(/sync/)).toHaveLength(1)
  const next = { status: 'idle', availableWorkspaces: [{ name: 'Ferries' }] }
  expect(await getCloudSetupSyncStatus()).toMatchObject(next)
  expect((await syncCloudSetupNow()).status).toBe('idle')
})

test('nothing is sent before it is known whose account it is', async () => {
  openTestStore()
  const cloud = await signInToTestCloud()
  cloud.on('GET /api/v1/devices/current', 503, 1)
  const adoption = { workspaceId: 'default', mode: 'create' } as const
  expect((await adoptCloudSetupWorkspace(adoption)).status).toBe('offline')
  expect(cloud.asked(/sync/)).toEqual([])
  // The adoption isn't repeated here. This sync carries out the one that ended offline, which is
  // why the cloud has one workspace afterwards.
  expect((await syncCloudSetupNow()).status).toBe('idle')
  expect(cloud.setup.workspaces()).toHaveLength(1)
})

test('an account whose workspaces the cloud fails to list is not told to have none', async () => {
  openTestStore()
  const cloud = await signInToTestCloud()
  cloud.setup.addWorkspace('elsewhere', 'Ferries')
  cloud.on('GET /api/v1/connections', 503, 1)
  const unlisted = "QuartzMill Cloud can't list the account's workspaces at the moment."
  expect(await getCloudSetupSyncStatus()).toMatchObject({ availableWorkspaces: [], message: unlisted })
  // The failure was set for one request, so asking again brings the list and clears the message.
  const listed = await getCloudSetupSyncStatus()
  expect([listed.availableWorkspaces.length, listed.message]).toEqual([1, undefined])
})

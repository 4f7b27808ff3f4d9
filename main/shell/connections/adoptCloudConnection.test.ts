import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cloudRequests } from '../../../shared/cloud/cloudAccount'
import { confluenceRequests } from '../../../shared/confluence/confluence'
import { gitlabRequests } from '../../../shared/gitlab/gitlab'
import { jiraRequests } from '../../../shared/jira/jira'
import type { Cloud } from '../../../test/cloud/cloud'
import { connectTestSite, connectTestWorkspace } from '../../atlassian/testing'
import { getCloudAuthController } from '../../cloud/account/getCloudAuthController'
import { getCloudLeaseClient } from '../../cloud/leases/getCloudLeaseClient'
import { signInToTestCloud } from '../../cloud/testing'
import { connectTestGitLab } from '../../gitlab/testing'
import { readSecret } from '../../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { openTestStore } from '../../store/testing/openTestStore'
import { ask } from '../testing'

const { cloudAtlassianAdopt, cloudGitLabAdopt } = cloudRequests
const { confluenceRefreshDocs } = confluenceRequests
const { jiraConnect, jiraDisconnect, jiraRefreshProjects, jiraSetSelectedProjects } = jiraRequests

beforeEach(() => void openTestStore())

/**
 * How often the cloud has been asked for a lease so far. The test compares counts, since signing
 * in and adopting may add to them.
 */
const leases = (cloud: Cloud) => cloud.asked(/credential-lease/).length

test('a workspace reads Jira through the account, and goes back to a token of its own with all it has', async () => {
  const cloud = await signInToTestCloud()
  const { site, connection, apiToken } = await connectTestWorkspace()
  // Two refusals for two states: first the cloud doesn't know the workspace, then it knows it but
  // has assigned no connection to it.
  await expect(ask(cloudAtlassianAdopt)).rejects.toThrow('has not been synced to QuartzMill Cloud yet')
  const workspace = cloud.setup.addWorkspace('default', 'Ferries')
  await expect(ask(cloudAtlassianAdopt)).rejects.toThrow(
    'No active QuartzMill Cloud Jira connection is assigned to this workspace.',
  )
  const [assigned] = cloud.connectJira(workspace, site)
  const [first] = await ask(jiraRefreshProjects)
  await ask(jiraSetSelectedProjects, { projectIds: [first!.id] })
  // The adoption fails while the lease is tested, before anything is stored, so the workspace's
  // own token must still be there.
  site.on(/myself/, 403, 1)
  await expect(ask(cloudAtlassianAdopt)).rejects.toThrow('Jira')
  expect(readSecret(connection.id, 'apiToken')).toBeDefined()

  // Id and display name stay those of the earlier connection, not the ones that the adoption
  // proposes. The project selected above hangs on that id.
  const adopted = await ask(cloudAtlassianAdopt)
  expect(adopted).toMatchObject({
    id: connection.id,
    displayName: connection.displayName,
    authMode: 'cloud',
    cloudConnectionId: assigned!.id,
  })
  expect(readSecret(connection.id, 'apiToken')).toBeUndefined()
  // The adoption already took a lease, so reading the projects right after it must not ask for
  // another.
  const taken = leases(cloud)
  expect(await ask(jiraRefreshProjects)).toContainEqual(
    expect.objectContaining({ id: first!.id, selected: true }),
  )
  expect(leases(cloud)).toBe(taken)
  ;(await getCloudLeaseClient()).clear()
  // Nothing is held after the clearing. Two requests at once have to share one new lease, so the
  // count goes up by one and not by two.
  await Promise.all([ask(jiraRefreshProjects), ask(jiraRefreshProjects)])
  expect(leases(cloud)).toBe(taken + 1)
  await ask(confluenceRefreshDocs)
  // The site no longer accepts the token of the held lease, yet the second refresh has to succeed
  // without help.
  site.bearerTokens.clear()
  await ask(confluenceRefreshDocs)

  const { email } = site.account
  // The same site and email count as the same account, so the id survives the way back too.
  expect(await ask(jiraConnect, { site: site.url, email, apiToken })).toMatchObject({ id: connection.id })
  const back = findConnectionForActiveWorkspace('jira')!
  expect([back.authMode, back.cloudConnectionId]).toEqual(['local', undefined])
})

test('a connection keeps to its site until somebody connects it to another one', async () => {
  const cloud = await signInToTestCloud()
  const workspace = cloud.setup.addWorkspace('default', 'Ferries')
  const [{ site }, other] = [await connectTestSite(), await connectTestSite()]
  const [assigned] = cloud.connectJira(workspace, site)
  const adopted = await ask(cloudAtlassianAdopt)
  // With no earlier connection to keep, the new one takes the id that the cloud gave.
  expect(adopted.id).toBe(assigned!.id)
  await ask(jiraRefreshProjects)

  const [moved] = cloud.connectJira(workspace, other.site)
  // The first assignment goes, and the second takes over its id below. The id alone therefore
  // can't show that the site is another one.
  cloud.connections = cloud.connections.filter(({ id }) => id !== assigned!.id)
  // The cloud may give the other site to the same connection.
  moved!.id = assigned!.id
  vi.useFakeTimers({ now: Date.now() + 3_600_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await expect(ask(jiraRefreshProjects)).rejects.toThrow(
    'QuartzMill Cloud now assigns another Jira site to this workspace. Connect Jira again.',
  )
  const replaced = await ask(cloudAtlassianAdopt)
  // The cloud's id is the same as before, but reusing it would show the old site's projects as the
  // new one's. So a fresh id is expected, and an empty list.
  expect(replaced.id).not.toBe(adopted.id)
  expect(await ask(jiraRequests.jiraListProjects)).toEqual([])

  await ask(jiraDisconnect)
  const again = await ask(cloudAtlassianAdopt)
  expect(again.formerId).toBe(replaced.id)
})

test('GitLab is read through the account, and no longer once somebody has signed out', async () => {
  const cloud = await signInToTestCloud()
  const workspace = cloud.setup.addWorkspace('default', 'Ferries')
  const { site, connection } = await connectTestGitLab()
  const assigned = cloud.connectGitLab(workspace, site)
  // An assignment that isn't selected counts as none.
  assigned.selected = false
  await expect(ask(cloudGitLabAdopt)).rejects.toThrow('No active QuartzMill Cloud GitLab connection')
  assigned.selected = true
  expect(await ask(cloudGitLabAdopt)).toMatchObject({
    id: connection.id,
    baseUrl: site.url,
    authMode: 'cloud',
  })
  expect(await ask(gitlabRequests.gitlabRefreshProjects)).not.toEqual([])

  // A lease that is taken back before it runs out gives way to the next one.
  site.bearerTokens.clear()
  expect(await ask(gitlabRequests.gitlabRefreshProjects)).not.toEqual([])
  // Now the site refuses whatever token it gets, so another lease can't help and the refusal has
  // to reach the user.
  site.on(/projects/, 401)
  await expect(ask(gitlabRequests.gitlabRefreshProjects)).rejects.toThrow('GitLab rejected the saved access')

  getCloudAuthController().signOut()
  await expect(ask(gitlabRequests.gitlabRefreshProjects)).rejects.toThrow('Sign in to QuartzMill Cloud')
})

import { randomUUID } from 'node:crypto'
import { beforeEach, expect, test, vi } from 'vitest'
import { cloudRequests } from '../../shared/cloud/cloudAccount'
import { teamActivityRequests } from '../../shared/insights/teamActivity'
import { jiraRequests } from '../../shared/jira/jira'
import { teamRequests } from '../../shared/teams/teams'
import { workspaceRequests } from '../../shared/workspaces/workspaces'
import { connectTestSite } from '../atlassian/testing'
import { signInToTestCloud } from '../cloud/testing'
import { openTestStore } from '../store/testing/openTestStore'
import { ask } from './testing'

const {
  cloudSetupSyncStatus,
  cloudSetupSyncNow,
  cloudSetupWorkspaceAdopt,
  cloudSetupConflictResolve,
  cloudAtlassianAdopt,
  cloudAuthSignOut,
} = cloudRequests

// Opens a store for each test, so none sees another's data. The void drops the result, because
// Vitest would call a function returned from beforeEach as a teardown.
beforeEach(() => void openTestStore())

test("another computer's team holds its standup here as soon as Jira is synced", async () => {
  const cloud = await signInToTestCloud()
  const { site } = await connectTestSite()
  const { accountId } = site.account
  const workspaceId = cloud.setup.addWorkspace('default', 'Ferries')
  // The cloud workspace gets the same Jira site that is used below, so that the references in the
  // team's data can be matched.
  cloud.connectJira(workspaceId, site)
  site.addIssue({ summary: 'Paint the hull', assigneeId: accountId })
  const teamId = randomUUID()
  // Written straight into the cloud, as if another computer had pushed it. The team refers to its
  // Jira project by the site's id, which this computer has no project for yet.
  cloud.setup.write({
    entityType: 'team',
    workspaceId,
    entityId: teamId,
    data: {
      name: 'Harbour',
      jiraConnectionRef: null,
      jiraProjectRef: site.projects[0]!.id,
      gitlabConnectionRef: null,
      gitlabProjectRefs: [],
      activityWindowHours: 24,
      audioEnabled: true,
      defaultVoiceId: null,
      defaultModelId: null,
    },
  })
  // The member belongs to the team through parentId and teamId, and to the ticket through the
  // account id, which is also the assignee of the issue above.
  cloud.setup.write({
    entityType: 'team_member',
    workspaceId,
    entityId: randomUUID(),
    parentId: teamId,
    data: {
      teamId,
      jiraUserRef: accountId,
      gitlabUserRef: null,
      displayName: 'Robin',
      pronunciation: null,
      voiceId: null,
      sortOrder: 0,
    },
  })
  // Matches the local default workspace with the existing cloud one instead of creating a new one.
  await ask(cloudSetupWorkspaceAdopt, {
    workspaceId: 'default',
    mode: 'match',
    cloudWorkspaceId: workspaceId,
  })
  // The order matters from here on: the connection must be adopted before projects can be
  // refreshed, and a project must be listed to be selected and then synced.
  await ask(cloudAtlassianAdopt)
  await ask(jiraRequests.jiraRefreshProjects)
  const [project] = await ask(jiraRequests.jiraListProjects)
  await ask(jiraRequests.jiraSetSelectedProjects, { projectIds: [project!.id] })
  await ask(jiraRequests.jiraSync)

  // The team kept its id from the other computer, while its project now has the id used in the
  // local list.
  expect(await ask(teamRequests.teamsList)).toMatchObject([{ id: teamId, jiraProjectId: project!.id }])
  const { members } = await ask(teamActivityRequests.teamActivityGet, { teamId })
  // The ticket reaches the member only if the account reference was resolved along with the
  // project.
  expect(members[0]?.tickets.map(({ title }) => title)).toEqual(['Paint the hull'])
  // Counted before another sync, to show that what came down from the cloud isn't sent back up as
  // a local change.
  const sent = cloud.asked(/push/).length
  expect(await ask(cloudSetupSyncNow)).toMatchObject({ status: 'idle', pendingOperations: 0 })
  expect(cloud.asked(/push/)).toHaveLength(sent)
})

test('one sync runs at a time: a second one joins it, and a decision waits for its end', async () => {
  const cloud = await signInToTestCloud()
  // Keeps the pull unanswered until release, so that both syncs and the adoption are surely
  // waiting at the same time.
  const pull = cloud.hold(/pull/)
  const syncs = [ask(cloudSetupSyncNow), ask(cloudSetupSyncNow)]
  // Without this wait the status could be read before the sync has sent anything.
  await pull.arrived
  expect(await ask(cloudSetupSyncStatus)).toMatchObject({ status: 'syncing' })
  // Not awaited, since it can't finish while the pull is held. Its result is checked after the
  // release.
  const adopted = ask(cloudSetupWorkspaceAdopt, { workspaceId: 'default', mode: 'create' })
  // Two syncs were asked for and one pull was sent, so the second joined the first.
  await expect.poll(() => cloud.asked(/pull/)).toHaveLength(1)
  // The adoption would push. No push yet means that it is still waiting for the running sync.
  expect(cloud.asked(/push/)).toEqual([])
  pull.release()
  expect((await Promise.all(syncs)).map(({ lastSyncedAt }) => typeof lastSyncedAt)).toEqual([
    'string',
    'string',
  ])
  expect(await adopted).toMatchObject({
    status: 'idle',
    workspaces: [{ localWorkspaceId: 'default', mode: 'cloud' }],
    availableWorkspaces: [{ localId: 'default', name: 'Default' }],
  })
  // The adoption above already took effect, so a second one is refused and not repeated.
  await expect(ask(cloudSetupWorkspaceAdopt, { workspaceId: 'default', mode: 'create' })).rejects.toThrow(
    'This workspace is already cloud-managed.',
  )
  // A random id matches no conflict, which must be an error and not be passed over.
  await expect(
    ask(cloudSetupConflictResolve, { operationId: randomUUID(), resolution: 'keep_cloud' }),
  ).rejects.toThrow('Sync conflict not found.')
})

test('what the cloud answered just before a sign-out brings nothing down after it', async () => {
  const cloud = await signInToTestCloud()
  cloud.setup.addWorkspace('elsewhere', 'Ferries')
  // The real answer is fetched first and the sign-out comes before it is handed on. The sync thus
  // receives a good page for an account that is already gone.
  cloud.on(/pull/, async (_, answer) => {
    const page = await answer()
    await ask(cloudAuthSignOut)
    return page
  })
  expect(await ask(cloudSetupSyncNow)).toMatchObject({ status: 'signed_out' })
  // The workspace in that page must not have been created locally: only the default one is left.
  expect((await ask(workspaceRequests.workspacesList)).map(({ name }) => name)).toEqual(['Default'])
})

test('a sync tells why it ended early, and begins anew the next time', async () => {
  const cloud = await signInToTestCloud()
  // Builds a refusal in the cloud's error format. The expected messages starting with "No:" show
  // that its text reaches the person unchanged.
  const refuse = (status: number, code: string) => ({
    status,
    body: { error: { code, message: `No: ${code}` } },
  })
  // A page that is valid by itself; each row that uses it alters one field. With hasMore fixed at
  // true the pages never end, and the sync stops as idle with a hint to sync again.
  const page = { schemaVersion: 2, cursor: '7', hasMore: false, changes: [], bindings: [] }
  for (const [reply, status, message] of [
    ['break', 'offline', 'QuartzMill Cloud is unavailable.'],
    [refuse(400, 'unsupported_schema'), 'upgrade_required', 'No: unsupported_schema'],
    [refuse(500, 'no such code'), 'error', 'No: no such code'],
    [{ status: 502, body: '<html>' }, 'error', 'QuartzMill Cloud could not restore setup data.'],
    [{ body: '<html>' }, 'error', 'QuartzMill Cloud answered with a web page instead of data.'],
    [{ body: { ...page, schemaVersion: 1 } }, 'error', expect.stringContaining('schemaVersion')],
    [{ body: { ...page, hasMore: true } }, 'idle', expect.stringContaining('Sync again to go on')],
    [refuse(401, 'whatever'), 'signed_out', 'No: whatever'],
  ] as const) {
    const restore = cloud.on(/pull/, reply)
    // Each row but the first begins after one that ended early, so this also shows that an earlier
    // failure doesn't block the next sync.
    expect(await ask(cloudSetupSyncNow)).toMatchObject({ status, message })
    // Takes the reply away again, so that the next row's is the one in force.
    restore()
  }
  // The 401 row has to be last, because it signs the account out and later rows would find none.
  // The status stays signed out after the reply is removed.
  expect(await ask(cloudSetupSyncStatus)).toMatchObject({ status: 'signed_out', workspaces: [] })
})

test('without an account, or with setup sync switched off, nothing is sent', async () => {
  const cloud = await signInToTestCloud()
  await ask(cloudAuthSignOut)
  // Counted after the sign-out, so that only what the two syncs below send is looked at.
  const sent = cloud.requests.length
  // Being signed out is no failure here, so the status carries no message.
  expect(await ask(cloudSetupSyncNow)).not.toHaveProperty('message')
  vi.stubEnv('QUARTZMILL_FEATURE_SETUP_SYNC_V2', 'false')
  // The account is still signed out, yet the answer is disabled: the switch is reported ahead of
  // the missing account.
  expect(await ask(cloudSetupSyncNow)).toMatchObject({
    status: 'disabled',
    message: 'Cloud setup sync is disabled for this desktop.',
  })
  // Requests for the sign-out itself are left out, as one may still come in after the count was
  // taken.
  expect(cloud.requests.slice(sent).filter(({ path }) => !path.includes('sign-out'))).toEqual([])
})

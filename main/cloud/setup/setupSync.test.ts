import { expect, test } from 'vitest'
import type { Cloud } from '../../../test/cloud/cloud'
import type { SetupEdit } from '../../../test/cloud/SetupStore'
import type { Reply } from '../../../test/support/site/interceptions'
import { openAccount, sentTo } from './testing/openAccount'
import type { Computer } from './testing/openComputer'

// Each computer loads its modules anew.
const team = {
  name: 'Harbour',
  gitlabProjectIds: [],
  activityWindowHours: 24,
  audioEnabled: true,
  transcriptionEnabled: false,
}

/** Two computers that share the workspace "Ferries". */
async function shareWorkspace() {
  const { cloud, signIn, signInOn } = await openAccount()
  const desk = await signIn('Desk')
  const { id } = desk.createWorkspaceInDb(desk.database, 'Ferries')
  await desk.client.adoptWorkspace({ workspaceId: id, mode: 'create' })
  const laptop = await signIn('Laptop')
  await laptop.client.syncNow()
  const cloudId = desk.findCloudWorkspaceId(desk.database, id)!
  return { cloud, signIn, signInOn, desk, laptop, id, cloudId }
}

/** A connection and what a sync mirrors under it. */
function mirror(computer: Computer, workspaceId: string, connectionId: string, cloudConnectionId?: string) {
  const connect = (providerId: string) =>
    computer.upsertConnectionToDb({
      id: `${connectionId}-${providerId}`,
      quartzmillWorkspaceId: workspaceId,
      providerId,
      displayName: providerId,
      status: 'connected',
      ...(cloudConnectionId && {
        authMode: 'cloud',
        cloudConnectionId: `${cloudConnectionId}-${providerId}`,
      }),
    })
  const jira = connect('jira').id
  const gitlab = connect('gitlab').id
  const projectId = `${jira}:project:10001`
  const source = { providerId: 'jira', externalId: '10001', url: '' }
  computer.upsertProjects(jira, [
    { id: projectId, providerId: 'jira', key: 'HBR', name: 'Harbour', source, selected: true },
  ])
  const [ada, grace] = ['712020:ada', '712020:grace'].map(account => `${jira}:user:${account}`)
  computer.upsertUsers(
    jira,
    [ada!, grace!].map(userId => ({ id: userId, displayName: userId })),
  )
  const gitlabAda = `${gitlab}:gitlab-user:7`
  computer.upsertGitLabUsers(gitlab, [{ id: gitlabAda, displayName: 'Ada', providerId: 'gitlab' }])
  computer.resolveSetupReferences(workspaceId)
  return { jira, gitlab, projectId, ada: ada!, grace: grace!, gitlabAda }
}

function linkPeople(
  computer: Computer,
  workspaceId: string,
  { jira, gitlab, ada, gitlabAda }: ReturnType<typeof mirror>,
  { id = 'link', jiraUserId = ada } = {},
) {
  computer.database
    .prepare(`INSERT INTO identity_links VALUES (?, ?, ?, ?, ?, 'manual', '0.85', '2026', '2026', ?)`)
    .run(id, jira, jiraUserId, gitlab, gitlabAda, workspaceId)
}

async function sendsNothing(cloud: Cloud, ...computers: Computer[]) {
  const before = sentTo(cloud).length
  for (const { client } of computers)
    expect(await client.syncNow()).toMatchObject({ status: 'idle', pendingOperations: 0, conflicts: [] })
  expect(sentTo(cloud).slice(before)).toEqual([])
}

test('a team with its people, links and preferences is on the next computer, and finds its space there', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const at = mirror(desk, id, 'desk', 'shared')
  const made = desk.createTeam(id, { ...team, jiraProjectId: at.projectId, jiraConnectionId: at.jira })
  desk.setTeamMembers(made.id, [
    { displayName: 'Ada', jiraUserId: at.ada, gitlabUserId: at.gitlabAda, sortOrder: 0 },
  ])
  linkPeople(desk, id, at)
  desk.setPreference(id, 'activeJiraSpaceId', at.projectId)
  desk.setPreference(id, 'myJiraUserId', at.ada)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  await sendsNothing(cloud, laptop, desk)

  // Jira and GitLab are connected only now, and under other ids.
  const there = mirror(laptop, id, 'laptop', 'shared')
  expect(laptop.getTeamForSpace(id, there.projectId)).toMatchObject({
    id: made.id,
    name: 'Harbour',
    jiraConnectionId: there.jira,
  })
  expect(laptop.listTeamMembers(made.id)).toMatchObject([
    { jiraUserId: there.ada, gitlabUserId: there.gitlabAda },
  ])
  expect(laptop.listIdentityLinksFromDb(there.jira, there.gitlab)).toEqual([
    {
      id: 'link',
      jiraUserId: there.ada,
      gitlabUserId: there.gitlabAda,
      linkSource: 'manual',
      confidence: 0.85,
    },
  ])
  expect(laptop.getPreferencesFromDb(id)).toMatchObject({
    activeJiraSpaceId: there.projectId,
    myJiraUserId: there.ada,
  })
  await sendsNothing(cloud, laptop, desk)

  // A new token: until the next sync nothing is mirrored, and the team stays where it is for everybody.
  laptop.database.exec('DELETE FROM projects; DELETE FROM users')
  await sendsNothing(cloud, laptop, desk)
  mirror(laptop, id, 'laptop')
  await sendsNothing(cloud, laptop, desk)
  expect(desk.getTeamForSpace(id, at.projectId)?.id).toBe(made.id)
})

test('an edit on each side at once waits for a person, whichever side is kept', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  for (const [resolution, own, kept] of [
    ['keep_local', 'Laptop', 'Laptop'],
    ['keep_cloud', 'Tablet', 'Desk'],
  ] as const) {
    desk.updateTeam(made.id, { name: 'Desk' })
    laptop.updateTeam(made.id, { name: own })
    await desk.client.syncNow()
    const asked = await laptop.client.syncNow()
    expect(asked).toMatchObject({ status: 'conflict', conflicts: [{ entityType: 'team', name: own }] })
    await laptop.client.resolveConflict({ operationId: asked.conflicts[0]!.operationId, resolution })
    await desk.client.syncNow()
    expect([desk, laptop].map(computer => computer.getTeam(made.id)?.name)).toEqual([kept, kept])
    await sendsNothing(cloud, laptop, desk)
  }
})

test('what a person decides during a sync counts', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  desk.updateTeam(made.id, { name: 'Desk' })
  laptop.updateTeam(made.id, { name: 'Laptop' })
  await desk.client.syncNow()
  const [conflict] = (await laptop.client.syncNow()).conflicts
  const pull = cloud.hold(/pull/)
  const syncing = laptop.client.syncNow()
  await pull.arrived
  const { operationId } = conflict!
  const decided = laptop.client.resolveConflict({ operationId, resolution: 'keep_cloud' })
  pull.release()
  await syncing
  expect(await decided).toMatchObject({ status: 'idle', conflicts: [] })
  expect(laptop.getTeam(made.id)?.name).toBe('Desk')
})

test('a preference that was cleared is cleared elsewhere, and nobody is asked about one', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  desk.setPreference(id, 'selectedModelId', 'large')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  desk.setPreference(id, 'selectedModelId', '  ')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const [row] = laptop.read('SELECT value FROM user_preferences WHERE key = ?', `workspace:${id}`)
  expect(JSON.parse(String(row!.value)).selectedModelId).toBeNull()
  expect(laptop.getPreferencesFromDb(id).selectedModelId).toBeUndefined()
  laptop.setPreference(id, 'selectedModelId', undefined)
  await sendsNothing(cloud, laptop, desk)

  // As an earlier version queued it, and the cloud was not reached since.
  desk.setPreference(id, 'myJiraUserId', 'ada')
  cloud.on(/push/, 'break', 1)
  await desk.client.syncNow()
  desk.database
    .prepare(`UPDATE cloud_setup_operations SET data_json = '{"value":" "}' WHERE status = 'pending'`)
    .run()
  await desk.client.syncNow()
  expect(sentTo(cloud).at(-1)).toMatchObject({ entityId: 'myJiraUserId', data: { value: null } })

  desk.setPreference(id, 'theme', 'glacier')
  laptop.setPreference(id, 'theme', 'chaos')
  await desk.client.syncNow()
  expect(await laptop.client.syncNow()).toMatchObject({ status: 'idle' })
  expect(laptop.getPreferencesFromDb(id).theme).toBe('chaos')
  await desk.client.syncNow()
  expect(desk.getPreferencesFromDb(id).theme).toBe('chaos')
})

test('people who were added on both computers are one, and may swap their Jira users', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const { id: teamId } = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const member = (displayName: string, jiraUserId: string) => ({ displayName, jiraUserId, sortOrder: 0 })
  const [ada, grace] = desk.setTeamMembers(teamId, [member('Ada', 'ada'), member('Grace', 'grace')])
  const [drawn] = laptop.setTeamMembers(teamId, [member('Ada L.', 'ada')])
  const avatar = {
    teamId,
    kind: 'avatar',
    memberId: drawn!.id,
    filePath: '/ada.png',
    mimeType: 'image/png',
  } as const
  laptop.updateTeamMember(drawn!.id, { avatarAssetId: laptop.upsertAsset(avatar).id })
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const names = (computer: Computer) =>
    computer.listTeamMembers(teamId).map(each => [each.id, each.displayName, each.jiraUserId])
  expect(names(laptop)).toEqual(names(desk))
  expect(laptop.listTeamMembers(teamId)[0]!.avatarAssetId).toBeDefined()
  expect(laptop.listAssets(teamId)).toMatchObject([{ memberId: ada!.id }])

  desk.setTeamMembers(teamId, [
    { ...member('Ada', 'grace'), id: ada!.id },
    { ...member('Grace', 'ada'), id: grace!.id },
  ])
  await desk.client.syncNow()
  await laptop.client.syncNow()
  expect(names(laptop)).toEqual([
    [ada!.id, 'Ada', 'grace'],
    [grace!.id, 'Grace', 'ada'],
  ])
  await sendsNothing(cloud, laptop, desk)
})

test('people are unlinked for everybody by a person alone', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  linkPeople(desk, id, mirror(desk, id, 'desk', 'shared'))
  const there = mirror(laptop, id, 'laptop', 'shared')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const linked = (computer: Computer) => computer.read('SELECT id FROM identity_links').length
  expect(linked(laptop)).toBe(1)

  // A token of one's own, and then none at all.
  mirror(laptop, id, 'laptop')
  await sendsNothing(cloud, laptop, desk)
  laptop.removeConnectionFromDb(there.jira)
  await sendsNothing(cloud, laptop, desk)
  expect([linked(laptop), linked(desk)]).toEqual([1, 1])
  const again = mirror(laptop, id, 'again', 'shared')
  laptop.moveConnectionReferences(id, there.jira, again.jira)
  laptop.moveConnectionReferences(id, there.gitlab, again.gitlab)
  expect(laptop.listIdentityLinksFromDb(again.jira, again.gitlab)).toMatchObject([{ jiraUserId: again.ada }])
  await sendsNothing(cloud, laptop, desk)

  desk.deleteIdentityLink('link')
  await desk.client.syncNow()
  expect(sentTo(cloud).at(-1)).toMatchObject({ entityType: 'identity_link', action: 'delete' })
})

test.each([
  { same: true, resolution: 'keep_cloud', workspaces: ['Ferries'], teams: ['Harbour', 'Own'] },
  { same: false, resolution: 'keep_local', workspaces: ['Default', 'Ferries'], teams: ['Own'] },
] as const)(
  'a fresh computer has everything after one sync and one question: is "Default" the same? $same',
  async ({ resolution, workspaces, teams }) => {
    const { cloud, desk, signIn, id } = await shareWorkspace()
    desk.createTeam('default', team)
    desk.createTeam(id, team)
    await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
    const laptop = await signIn('Laptop')
    laptop.createTeam('default', { ...team, name: 'Own' })
    const cloudWorkspaceId = desk.findCloudWorkspaceId(desk.database, 'default')!
    const asked = await laptop.client.syncNow()
    expect(asked.conflicts).toMatchObject([{ code: 'adoption_required', name: 'Default', cloudWorkspaceId }])
    expect(laptop.listTeams(id)).toHaveLength(1)

    desk.updateWorkspaceInDb(desk.database, 'default', { name: 'Ferries' })
    desk.updateWorkspaceInDb(desk.database, id, { name: 'Pilots' })
    await desk.client.syncNow()
    const { operationId } = asked.conflicts[0]!
    await laptop.client.resolveConflict({ operationId, resolution })
    await sendsNothing(cloud, laptop, desk)
    const names = (computer: Computer) =>
      computer.listWorkspacesFromDb(computer.database).map(({ name }) => name)
    expect(names(laptop).sort()).toEqual([...workspaces, 'Pilots'])
    expect(
      laptop
        .listTeams('default')
        .map(({ name }) => name)
        .sort(),
    ).toEqual(teams)
    const [bound] = laptop.read<{ id: string }>(
      'SELECT id FROM quartzmill_workspaces WHERE cloud_workspace_id = ?',
      cloudWorkspaceId,
    )
    expect(laptop.listTeams(bound!.id).some(({ name }) => name === 'Harbour')).toBe(true)
    await expect(laptop.client.resolveConflict({ operationId, resolution })).rejects.toThrow(
      'Sync conflict not found.',
    )
    const other = laptop.createWorkspaceInDb(laptop.database, 'Other').id
    await expect(
      laptop.client.adoptWorkspace({ workspaceId: other, mode: 'match', cloudWorkspaceId }),
    ).rejects.toThrow('This cloud workspace already belongs to Ferries.')
  },
)

test('a workspace is created once, however often it takes, and has the name that it was given meanwhile', async () => {
  const { cloud, signIn } = await openAccount()
  const desk = await signIn('Desk')
  const create = () => desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
  const loseAnswer = async (_: unknown, answer: () => unknown) => {
    await answer()
    return 'break' as const
  }
  cloud.on(/push/, loseAnswer, 1)
  expect(await create()).toMatchObject({ status: 'offline', pendingOperations: 1 })
  await desk.client.readInventory()
  expect(desk.client.status().availableWorkspaces).toMatchObject([{ name: 'Default', mayBeHere: true }])
  desk.updateWorkspaceInDb(desk.database, 'default', { name: 'Ferries' })
  await create()
  expect(cloud.setup.workspaces()).toMatchObject([{ name: 'Ferries' }])
  expect(desk.getWorkspaceFromDb('default', desk.database)?.name).toBe('Ferries')
  await sendsNothing(cloud, desk)
})

test('workspaces of one name and the same address come down side by side', async () => {
  const { cloud, signIn } = await openAccount()
  for (const number of [1, 2, 3, 4]) cloud.setup.addWorkspace(`workspace-${number}`, 'Ferries')
  const desk = await signIn('Desk')
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle' })
  expect(desk.listWorkspacesFromDb(desk.database)).toHaveLength(5)
})

test.each([false, true])(
  'of two links of one person the newest stands on every computer, and the other one once that is gone (sent at once: %s)',
  async isAtOnce => {
    const { cloud, signIn, desk, laptop, id } = await shareWorkspace()
    const there = mirror(laptop, id, 'laptop', 'shared')
    const here = mirror(desk, id, 'desk', 'shared')
    linkPeople(desk, id, here, { id: 'first' })
    linkPeople(laptop, id, there, { id: 'second', jiraUserId: there.grace })
    const beOvertaken = async (_: unknown, answer: () => Promise<Reply>) => {
      await desk.client.syncNow()
      return answer()
    }
    if (isAtOnce) cloud.on(/push/, beOvertaken, 1)
    else await desk.client.syncNow()
    await laptop.client.syncNow()
    await desk.client.syncNow()
    const late = await signIn('Late')
    const linked = async () => {
      const all = []
      for (const computer of [desk, laptop, late]) {
        await computer.client.syncNow()
        all.push(computer.read<{ id: string }>('SELECT id FROM identity_links').map(each => each.id))
      }
      return all
    }
    expect(await linked()).toEqual([['second'], ['second'], ['second']])
    desk.deleteIdentityLink('second')
    await linked()
    expect(await linked()).toEqual([['first'], ['first'], ['first']])
    await sendsNothing(cloud, desk, laptop, late)
  },
)

test.each([
  { resolution: 'keep_cloud', left: [] },
  { resolution: 'keep_local', left: ['Ada', 'Grace'] },
] as const)(
  'a team that is deleted while people are added to it elsewhere is asked about: $resolution',
  async ({ resolution, left }) => {
    const { cloud, desk, laptop, id } = await shareWorkspace()
    const { id: teamId } = desk.createTeam(id, team)
    const [ada] = desk.setTeamMembers(teamId, [{ displayName: 'Ada', sortOrder: 0 }])
    await desk.client.syncNow()
    await laptop.client.syncNow()
    laptop.setTeamMembers(teamId, [
      { id: ada!.id, displayName: 'Ada', sortOrder: 0 },
      { displayName: 'Grace', sortOrder: 1 },
    ])
    desk.deleteTeam(teamId)
    await desk.client.syncNow()
    const { conflicts } = await laptop.client.syncNow()
    expect(conflicts).toMatchObject([{ entityType: 'team', name: 'Harbour', isDeletedInCloud: true }])
    await laptop.client.resolveConflict({ operationId: conflicts[0]!.operationId, resolution })
    await desk.client.syncNow()
    for (const computer of [laptop, desk])
      expect(
        computer.getTeam(teamId)
          ? computer.listTeamMembers(teamId).map(({ displayName }) => displayName)
          : [],
      ).toEqual(left)
    await sendsNothing(cloud, laptop, desk)
  },
)

test('a long history is read in several syncs, and none of them fails', async () => {
  const { cloud, signIn } = await openAccount()
  cloud.setup.pageSize = 1
  for (let number = 0; number < 30; number++) cloud.setup.addWorkspace(`${number}`, `Ferry ${number}`)
  const desk = await signIn('Desk')
  const first = await desk.client.syncNow()
  expect(first).toMatchObject({ status: 'idle', message: expect.stringContaining('Sync again') })
  const second = await desk.client.syncNow()
  expect(second).toMatchObject({ status: 'idle', lastSyncedAt: expect.any(String) })
  expect(second.message).toBeUndefined()
  expect(desk.listWorkspacesFromDb(desk.database)).toHaveLength(31)
})

test('an adoption that did not arrive goes first the next time, and a new one takes its place', async () => {
  const { cloud, signIn } = await openAccount()
  const desk = await signIn('Desk')
  const there = cloud.setup.addWorkspace('default', 'Ferries')
  cloud.on(/push/, 'break', 1)
  expect(await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })).toMatchObject({
    status: 'offline',
    pendingOperations: 1,
  })
  const before = cloud.requests.length
  await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'match', cloudWorkspaceId: there })
  const [, first] = cloud.requests.slice(before)
  expect(first?.path).toContain('push')
  expect(cloud.setup.workspaces()).toHaveLength(1)
  expect(desk.getWorkspaceFromDb('default', desk.database)).toMatchObject({
    name: 'Ferries',
    slug: 'ferries',
  })
})

test('a workspace that was deleted here stays away until it is matched, and then comes with all that is in it', async () => {
  const { cloud, desk, laptop, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  laptop.updateWorkspaceInDb(laptop.database, id, { name: 'Ships' })
  await laptop.client.syncNow()
  desk.updateTeam(made.id, { name: 'Night watch' })
  laptop.updateTeam(made.id, { name: 'Day watch' })
  await desk.client.syncNow()
  expect((await laptop.client.syncNow()).conflicts).toHaveLength(1)
  laptop.deleteWorkspaceFromDb(laptop.database, id)
  await sendsNothing(cloud, laptop, desk)
  expect(laptop.getWorkspaceFromDb(id, laptop.database)).toBeUndefined()
  await laptop.client.readInventory()
  expect(laptop.client.status().availableWorkspaces).toMatchObject([{ id: cloudId, wasDeletedHere: true }])

  // An earlier version left the team behind, and the cloud doesn't tell a desktop what it said itself.
  const left = laptop.createTeam(id, team)
  laptop.database.prepare('UPDATE teams SET id = ? WHERE id = ?').run(made.id, left.id)
  cloud.setup.echoes = false
  const again = laptop.createWorkspaceInDb(laptop.database, 'New').id
  await laptop.client.adoptWorkspace({ workspaceId: again, mode: 'match', cloudWorkspaceId: cloudId })
  const nameOn = (computer: Computer, workspaceId: string) =>
    computer.getWorkspaceFromDb(workspaceId, computer.database)?.name
  expect(nameOn(laptop, again)).toBe('Ships')
  expect(laptop.getTeam(made.id)).toMatchObject({ name: 'Night watch', quartzmillWorkspaceId: again })

  // It has another id here than there.
  cloud.setup.echoes = true
  laptop.updateWorkspaceInDb(laptop.database, again, { name: 'Tugs' })
  await laptop.client.syncNow()
  await desk.client.syncNow()
  desk.updateWorkspaceInDb(desk.database, id, { name: 'Pilots' })
  await desk.client.syncNow()
  await laptop.client.syncNow()
  expect([nameOn(desk, id), nameOn(laptop, again)]).toEqual(['Pilots', 'Pilots'])
  await sendsNothing(cloud, laptop, desk)
})

test('what waits of one workspace holds up no other', async () => {
  const { cloud, desk } = await shareWorkspace()
  desk.setPreference('default', 'theme', 'chaos')
  await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
  desk.setPreference('default', 'theme', 'glacier')
  cloud.on(/push/, 'break', 1)
  await desk.client.syncNow()
  const other = desk.createWorkspaceInDb(desk.database, 'Other').id
  desk.setPreference(other, 'theme', 'glacier')
  await desk.client.adoptWorkspace({ workspaceId: other, mode: 'create' })
  const themes = sentTo(cloud).filter(({ entityId, data }) => entityId === 'theme' && data)
  expect(themes.at(-1)).toMatchObject({ workspaceId: desk.findCloudWorkspaceId(desk.database, other) })
})

test('a workspace that is deleted in the cloud stays here, and can be created there again', async () => {
  const { cloud, signIn, desk, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  const there = { entityType: 'team', workspaceId: cloudId, entityId: made.id } as const
  const { data: before } = cloud.setup.find(there)!
  cloud.setup.write({ ...there, data: { ...before, name: 'There' } } as SetupEdit)
  desk.updateTeam(made.id, { name: 'Here' })
  const asked = cloud.setup.addWorkspace('default', 'Harbour')
  const passing = cloud.setup.addWorkspace('passing', 'Passing')
  expect((await desk.client.syncNow()).conflicts).toHaveLength(2)
  for (const [workspaceId, entityId] of [
    [cloudId, id],
    [asked, 'default'],
    [passing, 'passing'],
  ] as const)
    cloud.setup.write({ entityType: 'workspace', workspaceId, entityId, data: null })
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle', conflicts: [] })
  expect(desk.getTeam(made.id)).toBeDefined()
  const late = await signIn('Late')
  await late.client.syncNow()
  expect(late.listWorkspacesFromDb(late.database).map(each => each.id)).toEqual(['default'])

  // Somebody brings it back.
  const data = { name: 'Ferries', slug: 'ferries', icon: null, sortOrder: 1 }
  cloud.setup.write({ entityType: 'workspace', workspaceId: cloudId, entityId: id, data })
  for (const { client } of [late, desk]) await client.syncNow()
  expect(late.getTeam(made.id)).toBeDefined()
  cloud.setup.write({ entityType: 'workspace', workspaceId: cloudId, entityId: id, data: null })
  for (const { client } of [late, desk]) await client.syncNow()

  await desk.client.adoptWorkspace({ workspaceId: id, mode: 'create' })
  const [asks] = (await late.client.syncNow()).conflicts
  await late.client.resolveConflict({ operationId: asks!.operationId, resolution: 'keep_cloud' })
  await sendsNothing(cloud, desk, late)
  expect(late.findCloudWorkspaceId(late.database, id)).toBe(desk.findCloudWorkspaceId(desk.database, id))
})

test('reading the history again undoes no deletion, and takes in what another workspace stood in the way of', async () => {
  const { cloud, desk, laptop, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  laptop.deleteTeam(made.id)
  // Another workspace of the same id and slug, which is bound here already.
  const other = cloud.setup.addWorkspace(id, 'Ferries')
  cloud.setup.write({
    entityType: 'workspace',
    workspaceId: other,
    entityId: id,
    data: {
      name: 'Ferries',
      slug: laptop.getWorkspaceFromDb(id, laptop.database)!.slug,
      icon: null,
      sortOrder: 3,
    },
  })
  await laptop.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
  await desk.client.syncNow()
  expect([desk.getTeam(made.id), laptop.getTeam(made.id)]).toEqual([undefined, undefined])
  expect(laptop.findCloudWorkspaceId(laptop.database, id)).toBe(cloudId)
  const bound = laptop.read<{ id: string; slug: string }>(
    'SELECT id, slug FROM quartzmill_workspaces WHERE cloud_workspace_id = ?',
    other,
  )
  expect(bound).toHaveLength(1)
  expect(bound[0]!.id).not.toBe(id)
})

test('a workspace of another account waits for it, and goes on where it was', async () => {
  const { cloud, signInOn, desk, laptop, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()

  // The changes of the next account are numbered like those of this one.
  const other = await openAccount()
  other.cloud.setup.addWorkspace('theirs', 'Pilots')
  const guest = other.signInOn(desk)
  desk.updateTeam(made.id, { name: 'Night watch' })
  // Refused while the account's workspaces were not known.
  other.cloud.on(/connections/, 'break', 1)
  expect((await guest.syncNow()).conflicts).toHaveLength(1)
  const before = sentTo(other.cloud).length
  expect(await guest.syncNow()).toMatchObject({ status: 'idle', pendingOperations: 0, conflicts: [] })
  await guest.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
  expect(
    sentTo(other.cloud)
      .slice(before)
      .map(({ workspaceId }) => workspaceId),
  ).not.toContain(cloudId)
  expect(other.cloud.setup.workspaces()).toHaveLength(2)

  expect(desk.getWorkspaceFromDb('theirs', desk.database)?.name).toBe('Pilots')

  const again = signInOn(desk)
  expect(await again.syncNow()).toMatchObject({ status: 'idle', conflicts: [] })
  await laptop.client.syncNow()
  expect(laptop.getTeam(made.id)?.name).toBe('Night watch')
  expect(cloud.setup.workspaces()).toHaveLength(1)
})

/*
 * Checks how the records inside a shared workspace travel between computers: teams, people, links
 * between Jira and GitLab users, and preferences. The helpers give each computer its own mirror of
 * the same Jira and GitLab data, so one person or project has a different local id on each. Most
 * tests change the desk and the laptop, sync them in a fixed order, answer a conflict if there is
 * one, and compare what both show. The computer that syncs first puts its change into the cloud,
 * and the second one has to merge, ask or give way.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Reply } from '../../../test/support/site/interceptions'
import { sentTo } from './testing/openAccount'
import type { Computer } from './testing/openComputer'
import { sendsNothing, shareWorkspace, team } from './testing/shareWorkspace'

/** A connection and what a sync mirrors under it. */
function mirror(computer: Computer, workspaceId: string, connectionId: string, cloudConnectionId?: string) {
  // Without a cloudConnectionId the connection stands for one made with a computer's own token,
  // which has nothing in common with the connections of other computers.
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
  // The local id contains the connection's id: the same project is 'desk-jira:project:10001' on
  // the desk and 'laptop-jira:project:10001' on the laptop. A reference sent as it stands would
  // point nowhere on the other computer.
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
  // Runs after the users and projects are stored, so that records which arrived earlier can find
  // them.
  computer.resolveSetupReferences(workspaceId)
  return { jira, gitlab, projectId, ada: ada!, grace: grace!, gitlabAda }
}

/**
 * Writes the row straight into the table, so the values must stay in the order of its columns. The
 * default id 'link' is the same on whichever computer calls this; a test with two links has to
 * give its own ids.
 */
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

test('a team with its people, links and preferences is on the next computer, and finds its space there', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const at = mirror(desk, id, 'desk', 'shared')
  // The team, its member, the link and both preferences refer to ids that exist on the desk alone.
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
  // The team arrived before the laptop had any connection. It must now be found by the laptop's
  // project id and name the laptop's Jira connection.
  expect(laptop.getTeamForSpace(id, there.projectId)).toMatchObject({
    id: made.id,
    name: 'Harbour',
    jiraConnectionId: there.jira,
  })
  expect(laptop.listTeamMembers(made.id)).toMatchObject([
    { jiraUserId: there.ada, gitlabUserId: there.gitlabAda },
  ])
  // The confidence was inserted as the text '0.85' and has to come out as a number.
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
  // The laptop's connection is now without a cloud id, and even so the desk's team must keep its
  // space.
  mirror(laptop, id, 'laptop')
  await sendsNothing(cloud, laptop, desk)
  expect(desk.getTeamForSpace(id, at.projectId)?.id).toBe(made.id)
})

test('an edit on each side at once waits for a person, whichever side is kept', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  // The second round uses "Tablet" because the first one ends with "Laptop" on both sides, and
  // giving that name again would be no edit.
  for (const [resolution, own, kept] of [
    ['keep_local', 'Laptop', 'Laptop'],
    ['keep_cloud', 'Tablet', 'Desk'],
  ] as const) {
    desk.updateTeam(made.id, { name: 'Desk' })
    laptop.updateTeam(made.id, { name: own })
    // The desk sends first, so the laptop is the one that finds a newer version in the cloud and
    // has to ask.
    await desk.client.syncNow()
    const asked = await laptop.client.syncNow()
    // The question shows the name that the team has on this computer, not the cloud's.
    expect(asked).toMatchObject({ status: 'conflict', conflicts: [{ entityType: 'team', name: own }] })
    await laptop.client.resolveConflict({ operationId: asked.conflicts[0]!.operationId, resolution })
    await desk.client.syncNow()
    // The desk is never asked: it takes over whichever name the laptop's answer left in the cloud.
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
  // Holds the pull of the running sync, so that the answer below surely falls in the middle of it.
  const pull = cloud.hold(/pull/)
  const syncing = laptop.client.syncNow()
  await pull.arrived
  const { operationId } = conflict!
  // Not awaited yet, because the sync can't finish before the pull is released, and the answer may
  // have to wait for it.
  const decided = laptop.client.resolveConflict({ operationId, resolution: 'keep_cloud' })
  pull.release()
  await syncing
  // The sync began while the conflict was open. Its result must not restore the question or the
  // laptop's name.
  expect(await decided).toMatchObject({ status: 'idle', conflicts: [] })
  expect(laptop.getTeam(made.id)?.name).toBe('Desk')
})

test('a preference that was cleared is cleared elsewhere, and nobody is asked about one', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  desk.setPreference(id, 'selectedModelId', 'large')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  // A text of blanks counts as cleared, just like no value.
  desk.setPreference(id, 'selectedModelId', '  ')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const [row] = laptop.read('SELECT value FROM user_preferences WHERE key = ?', `workspace:${id}`)
  // The stored row keeps an explicit null, while readers of the preferences get undefined.
  expect(JSON.parse(String(row!.value)).selectedModelId).toBeNull()
  expect(laptop.getPreferencesFromDb(id).selectedModelId).toBeUndefined()
  // Clearing what is already cleared is no change, so nothing goes out.
  laptop.setPreference(id, 'selectedModelId', undefined)
  await sendsNothing(cloud, laptop, desk)

  // An earlier version queued a blank text, and the cloud was not reached since.
  desk.setPreference(id, 'myJiraUserId', 'ada')
  cloud.on(/push/, 'break', 1)
  await desk.client.syncNow()
  // The broken push has left the operation pending, so its data can be replaced here by the blank
  // text.
  desk.database
    .prepare(`UPDATE cloud_setup_operations SET data_json = '{"value":" "}' WHERE status = 'pending'`)
    .run()
  await desk.client.syncNow()
  // The blank is turned into null on the way out, since the queued row itself still held it.
  expect(sentTo(cloud).at(-1)).toMatchObject({ entityId: 'myJiraUserId', data: { value: null } })

  desk.setPreference(id, 'theme', 'glacier')
  // Unlike a team's name, a preference that was changed on both sides raises no question: the
  // laptop sends last, and "chaos" stands on both.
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
  // The same Jira user gets a second member with another id and another name, which is what shows
  // that both are one person.
  const [drawn] = laptop.setTeamMembers(teamId, [member('Ada L.', 'ada')])
  const avatar = {
    teamId,
    kind: 'avatar',
    memberId: drawn!.id,
    filePath: '/ada.png',
    mimeType: 'image/png',
  } as const
  // The avatar hangs on the laptop's id for Ada, which is about to give way to the desk's.
  laptop.updateTeamMember(drawn!.id, { avatarAssetId: laptop.upsertAsset(avatar).id })
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const names = (computer: Computer) =>
    computer.listTeamMembers(teamId).map(each => [each.id, each.displayName, each.jiraUserId])
  expect(names(laptop)).toEqual(names(desk))
  expect(laptop.listTeamMembers(teamId)[0]!.avatarAssetId).toBeDefined()
  // The asset has to follow to the id that stays, or the picture would belong to a member who no
  // longer exists.
  expect(laptop.listAssets(teamId)).toMatchObject([{ memberId: ada!.id }])

  // Each takes the Jira user that the other one has. Taken in one after the other, the first
  // change alone would give two people the same user, so matching by Jira user must not merge them
  // here.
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

test('a team goes before its people, though the clock was set back when they came', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  // Fakes the date alone, so that timers and waiting requests go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { id: teamId } = desk.createTeam(id, team)
  cloud.on(/push/, 'break', 1)
  await desk.client.syncNow()
  // The person is now dated an hour before the team that still waits. In order of time the person
  // would go first, to a team that the cloud doesn't know yet.
  vi.setSystemTime(Date.now() - 3_600_000)
  desk.setTeamMembers(teamId, [{ displayName: 'Ada', sortOrder: 0 }])
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle', conflicts: [] })
  await laptop.client.syncNow()
  expect(laptop.listTeamMembers(teamId)).toMatchObject([{ displayName: 'Ada' }])
})

test('people are unlinked for everybody by a person alone', async () => {
  const { cloud, desk, laptop, id } = await shareWorkspace()
  linkPeople(desk, id, mirror(desk, id, 'desk', 'shared'))
  const there = mirror(laptop, id, 'laptop', 'shared')
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const linked = (computer: Computer) => computer.read('SELECT id FROM identity_links').length
  expect(linked(laptop)).toBe(1)

  // The laptop connects Jira and GitLab with a token of its own, and then gives up Jira altogether.
  mirror(laptop, id, 'laptop')
  await sendsNothing(cloud, laptop, desk)
  laptop.removeConnectionFromDb(there.jira)
  await sendsNothing(cloud, laptop, desk)
  // Even with the Jira connection gone, the link stays stored on the laptop as well as on the
  // desk.
  expect([linked(laptop), linked(desk)]).toEqual([1, 1])
  const again = mirror(laptop, id, 'again', 'shared')
  // The new connections have other local ids, so the link has to be moved from the old pair to the
  // new one, one provider at a time.
  laptop.moveConnectionReferences(id, there.jira, again.jira)
  laptop.moveConnectionReferences(id, there.gitlab, again.gitlab)
  // The link has to name Ada under the new connection, not under the removed one.
  expect(laptop.listIdentityLinksFromDb(again.jira, again.gitlab)).toMatchObject([{ jiraUserId: again.ada }])
  await sendsNothing(cloud, laptop, desk)

  // This time a person removes the link, so a deletion does go out.
  desk.deleteIdentityLink('link')
  await desk.client.syncNow()
  expect(sentTo(cloud).at(-1)).toMatchObject({ entityType: 'identity_link', action: 'delete' })
})

test.each([false, true])(
  'of two links of one person the newest stands on every computer, and the other one once that is gone (sent at once: %s)',
  async isAtOnce => {
    const { cloud, signIn, desk, laptop, id } = await shareWorkspace()
    const there = mirror(laptop, id, 'laptop', 'shared')
    const here = mirror(desk, id, 'desk', 'shared')
    linkPeople(desk, id, here, { id: 'first' })
    // Both links have the same GitLab user but different Jira users, Ada in the first and Grace in
    // the second, so they can't stand together.
    linkPeople(laptop, id, there, { id: 'second', jiraUserId: there.grace })
    // Lets the desk do a whole sync while the laptop's push is under way. The desk's link gets
    // into the cloud first, and the laptop could not have known of it when it sent.
    const beOvertaken = async (_: unknown, answer: () => Promise<Reply>) => {
      await desk.client.syncNow()
      return answer()
    }
    if (isAtOnce) cloud.on(/push/, beOvertaken, 1)
    else await desk.client.syncNow()
    await laptop.client.syncNow()
    await desk.client.syncNow()
    const late = await signIn('Late')
    // Syncs the three computers one after the other and reads each right after its own sync, so
    // what a later one sends reaches an earlier one in the next round.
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
    // This round spreads the deletion, and the next one shows what is left when everybody has
    // heard of it.
    await linked()
    // Nobody adds the first link again. It has to be kept while the second stands in front of it,
    // and to return on its own, also on the computer that joined late.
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
    // Ada keeps her id and is therefore the same person; Grace, without one, is new and not yet
    // sent when the desk deletes the team.
    laptop.setTeamMembers(teamId, [
      { id: ada!.id, displayName: 'Ada', sortOrder: 0 },
      { displayName: 'Grace', sortOrder: 1 },
    ])
    desk.deleteTeam(teamId)
    await desk.client.syncNow()
    const { conflicts } = await laptop.client.syncNow()
    // There is one question for the team, and none for Grace on her own.
    expect(conflicts).toMatchObject([{ entityType: 'team', name: 'Harbour', isDeletedInCloud: true }])
    await laptop.client.resolveConflict({ operationId: conflicts[0]!.operationId, resolution })
    await desk.client.syncNow()
    // A team that is gone counts as an empty list. After keep_local the desk has the team again
    // with both people, although it had deleted Ada along with it.
    for (const computer of [laptop, desk])
      expect(
        computer.getTeam(teamId)
          ? computer.listTeamMembers(teamId).map(({ displayName }) => displayName)
          : [],
      ).toEqual(left)
    await sendsNothing(cloud, laptop, desk)
  },
)

test('a workspace that is matched again gets back what this computer sent, from a cloud that tells only of others', async () => {
  const { cloud, desk, laptop, id, cloudId } = await shareWorkspace()
  cloud.setup.echoes = false
  // The laptop syncs twice: first to send its changes, and again to get what the desk sent in
  // between.
  const syncBoth = async () => {
    for (const { client } of [laptop, desk, laptop]) await client.syncNow()
  }
  const member = (displayName: string, sortOrder: number) => ({ displayName, sortOrder })
  const own = laptop.createTeam(id, { ...team, name: 'Own' })
  const [theirs, deleted] = ['Theirs', 'Deleted'].map(name => desk.createTeam(id, { ...team, name }))
  linkPeople(laptop, id, mirror(laptop, id, 'laptop', 'shared'))
  await syncBoth()
  // Leaves records of mixed origin: the laptop adds a person to the desk's team and deletes
  // another of its teams, and the desk adds a person to the laptop's team.
  laptop.setTeamMembers(theirs!.id, [member('Grace', 0)])
  laptop.deleteTeam(deleted!.id)
  desk.setTeamMembers(own.id, [member('Ada', 0)])
  await syncBoth()
  // The desk's name is the newer one, so going back to what the laptop once sent would bring the
  // wrong name.
  desk.updateTeam(own.id, { name: 'Renamed since' })
  await desk.client.syncNow()
  // This change has yet to be sent when the workspace is deleted.
  laptop.updateTeam(theirs!.id, { name: 'Unsent' })
  cloud.on(/push/, 'break', 1)
  await laptop.client.syncNow()

  // The connections go first, so the link has to come back without the Jira and GitLab users it
  // refers to.
  for (const connection of ['laptop-jira', 'laptop-gitlab']) laptop.removeConnectionFromDb(connection)
  laptop.deleteWorkspaceFromDb(laptop.database, id)
  const again = laptop.createWorkspaceInDb(laptop.database, 'New').id
  await laptop.client.adoptWorkspace({ workspaceId: again, mode: 'match', cloudWorkspaceId: cloudId })
  const shown = (computer: Computer, workspaceId: string) => ({
    teams: computer
      .listTeams(workspaceId)
      .map(({ id, name }) => [name, ...computer.listTeamMembers(id).map(({ displayName }) => displayName)])
      .sort(),
    links: computer.read('SELECT id FROM identity_links WHERE quartzmill_workspace_id = ?', workspaceId),
  })
  // "Deleted" stays away, the desk's rename stands, and the rename that was still waiting isn't
  // lost with the workspace. Grace and the link, which the laptop itself had sent, are there
  // again.
  expect(shown(laptop, again)).toEqual({
    teams: [
      ['Renamed since', 'Ada'],
      ['Unsent', 'Grace'],
    ],
    links: [{ id: 'link' }],
  })
  await sendsNothing(cloud, laptop, desk)
  // The workspace ids differ between the two computers, so each is asked by its own.
  expect(shown(desk, id)).toEqual(shown(laptop, again))
})

/*
 * Runs several computers, each with its own database, against a test cloud and checks how whole
 * workspaces are created, matched, deleted and taken over between them. A typical test prepares
 * the cloud or one computer, syncs the computers in a chosen order, and then compares their
 * workspaces, teams and conflicts. The order matters, because the computer that syncs second is
 * the one that meets the other's change. Failures are staged by breaking a request or by losing
 * its answer. Many tests end by expecting that a further round sends nothing, which catches
 * changes that would travel back and forth.
 */
import { expect, test } from 'vitest'
import type { SetupEdit } from '../../../test/cloud/SetupStore'
import { openAccount, sentTo } from './testing/openAccount'
import type { Computer } from './testing/openComputer'
import { sendsNothing, shareWorkspace, team } from './testing/shareWorkspace'

/**
 * Waits until the cloud has carried out the request, and then breaks the connection. The cloud has
 * the change while the computer must take it for unsent, unlike a plain 'break', where no answer
 * is computed here.
 */
const loseAnswer = async (_: unknown, answer: () => unknown) => {
  await answer()
  return 'break' as const
}

// With keep_cloud the two workspaces become one, which holds the teams of both. With keep_local
// the laptop's "Default" stays apart with its own team, and the cloud's workspace comes down
// beside it.
test.each([
  { same: true, resolution: 'keep_cloud', workspaces: ['Ferries'], teams: ['Harbour', 'Own'] },
  { same: false, resolution: 'keep_local', workspaces: ['Default', 'Ferries'], teams: ['Own'] },
] as const)(
  'a fresh computer has everything after one sync and one question: is "Default" the same? $same',
  async ({ resolution, workspaces, teams }) => {
    const { cloud, desk, signIn, id } = await shareWorkspace()
    // Both workspaces get a team of the same name, so a later check has to go by workspace and not
    // by the team's name alone.
    desk.createTeam('default', team)
    desk.createTeam(id, team)
    await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
    const laptop = await signIn('Laptop')
    laptop.createTeam('default', { ...team, name: 'Own' })
    const cloudWorkspaceId = desk.findCloudWorkspaceId(desk.database, 'default')!
    const asked = await laptop.client.syncNow()
    // Each computer has a workspace with the id 'default', so the laptop can't tell whether they
    // are the same one and has to ask.
    expect(asked.conflicts).toMatchObject([{ code: 'adoption_required', name: 'Default', cloudWorkspaceId }])
    // The open question about "Default" doesn't hold back the other workspace: its team is here
    // already.
    expect(laptop.listTeams(id)).toHaveLength(1)

    // Both names change while the question is open. The answer therefore has to bring the present
    // name, "Ferries", and not the "Default" that was shown with the question.
    desk.updateWorkspaceInDb(desk.database, 'default', { name: 'Ferries' })
    desk.updateWorkspaceInDb(desk.database, id, { name: 'Pilots' })
    await desk.client.syncNow()
    const { operationId } = asked.conflicts[0]!
    await laptop.client.resolveConflict({ operationId, resolution })
    await sendsNothing(cloud, laptop, desk)
    const names = (computer: Computer) =>
      computer.listWorkspacesFromDb(computer.database).map(({ name }) => name)
    // "Pilots" sorts after the other names, so the expected list is already in sorted order.
    expect(names(laptop).sort()).toEqual([...workspaces, 'Pilots'])
    expect(
      laptop
        .listTeams('default')
        .map(({ name }) => name)
        .sort(),
    ).toEqual(teams)
    // Looks for the workspace by its cloud id, since its local id depends on the answer: it is
    // 'default' after keep_cloud and another one after keep_local.
    const [bound] = laptop.read<{ id: string }>(
      'SELECT id FROM quartzmill_workspaces WHERE cloud_workspace_id = ?',
      cloudWorkspaceId,
    )
    expect(laptop.listTeams(bound!.id).some(({ name }) => name === 'Harbour')).toBe(true)
    // An answered question is gone, so answering it a second time is an error and not a silent
    // repeat.
    await expect(laptop.client.resolveConflict({ operationId, resolution })).rejects.toThrow(
      'Sync conflict not found.',
    )
    // A cloud workspace belongs to at most one workspace on a computer. The refusal names the
    // present holder, by the name it has now.
    const other = laptop.createWorkspaceInDb(laptop.database, 'Other').id
    await expect(
      laptop.client.adoptWorkspace({ workspaceId: other, mode: 'match', cloudWorkspaceId }),
    ).rejects.toThrow('This cloud workspace already belongs to Ferries.')
  },
)

test.each([true, false])(
  'a workspace is created once, with the name that it was given meanwhile (alone: %s)',
  async alone => {
    const { cloud, signIn } = await openAccount()
    const desk = await signIn('Desk')
    const create = () => desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
    // The cloud stores the creation under the name "Default", but the desk doesn't learn of it and
    // keeps the operation as pending.
    cloud.on(/push/, loseAnswer, 1)
    expect(await create()).toMatchObject({ status: 'offline', pendingOperations: 1 })
    await desk.client.readInventory()
    // The inventory shows a workspace that the desk may have created itself. The mark mayBeHere
    // warns of that, where a plain entry would invite matching it as a foreign one.
    expect(desk.client.status().availableWorkspaces).toMatchObject([{ name: 'Default', mayBeHere: true }])
    // The rename falls between the two attempts. The repeat must neither create a second workspace
    // nor leave the cloud with the old name.
    desk.updateWorkspaceInDb(desk.database, 'default', { name: 'Ferries' })
    if (alone) await create()
    else {
      // The creation goes out together with another workspace, which takes the cloud's name.
      const { id: workspaceId } = desk.createWorkspaceInDb(desk.database, 'Ships')
      const cloudWorkspaceId = cloud.setup.addWorkspace(workspaceId, 'Ships')
      await desk.client.adoptWorkspace({ workspaceId, mode: 'match', cloudWorkspaceId })
    }
    // A repeated creation would show up here as one more entry, and a lost rename as "Default" in
    // place of "Ferries".
    expect(cloud.setup.workspaces().map(({ name }) => name)).toEqual(['Ferries', ...(alone ? [] : ['Ships'])])
    expect(desk.getWorkspaceFromDb('default', desk.database)?.name).toBe('Ferries')
    await sendsNothing(cloud, desk)
  },
)

test('workspaces of one name and the same address come down side by side', async () => {
  const { cloud, signIn } = await openAccount()
  // The four differ in id and share a name, so the slugs derived from it would collide on the desk
  // if they were taken over unchanged.
  for (const number of [1, 2, 3, 4]) cloud.setup.addWorkspace(`workspace-${number}`, 'Ferries')
  const desk = await signIn('Desk')
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle' })
  // Four from the cloud and the one that a new computer starts with.
  expect(desk.listWorkspacesFromDb(desk.database)).toHaveLength(5)
})

test('a long history is read in several syncs, and none of them fails', async () => {
  const { cloud, signIn } = await openAccount()
  // With one entry to a page, the 30 workspaces need at least 30 pages, which is more than one
  // sync reads.
  cloud.setup.pageSize = 1
  for (let number = 0; number < 30; number++) cloud.setup.addWorkspace(`${number}`, `Ferry ${number}`)
  const desk = await signIn('Desk')
  const first = await desk.client.syncNow()
  // Stopping early is no failure: the status is idle, and the message tells the person to go on.
  expect(first).toMatchObject({ status: 'idle', message: expect.stringContaining('Sync again') })
  const second = await desk.client.syncNow()
  expect(second).toMatchObject({ status: 'idle', lastSyncedAt: expect.any(String) })
  // The second sync goes on from where the first one stopped and reaches the end, so there is
  // nothing left to say.
  expect(second.message).toBeUndefined()
  expect(desk.listWorkspacesFromDb(desk.database)).toHaveLength(31)
})

test('an adoption that did not arrive goes first the next time, and a new one takes its place', async () => {
  const { cloud, signIn } = await openAccount()
  const desk = await signIn('Desk')
  const there = cloud.setup.addWorkspace('default', 'Ferries')
  // This push breaks before the cloud has stored anything, so the creation is still waiting when
  // the person decides to match instead.
  cloud.on(/push/, 'break', 1)
  expect(await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'create' })).toMatchObject({
    status: 'offline',
    pendingOperations: 1,
  })
  const before = cloud.requests.length
  await desk.client.adoptWorkspace({ workspaceId: 'default', mode: 'match', cloudWorkspaceId: there })
  // Skips the first request after the new adoption and expects the push right behind it.
  const [, first] = cloud.requests.slice(before)
  expect(first?.path).toContain('push')
  // Had the old creation gone out as well, the cloud would have a second workspace now.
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
  // Both computers rename the team, and the desk sends first. The laptop is left with an open
  // conflict at the moment its workspace is deleted.
  desk.updateTeam(made.id, { name: 'Night watch' })
  laptop.updateTeam(made.id, { name: 'Day watch' })
  await desk.client.syncNow()
  expect((await laptop.client.syncNow()).conflicts).toHaveLength(1)
  laptop.deleteWorkspaceFromDb(laptop.database, id)
  // Deleting a workspace on one computer is a local matter: it sends no deletion to the cloud, and
  // the next sync doesn't bring the workspace back either.
  await sendsNothing(cloud, laptop, desk)
  expect(laptop.getWorkspaceFromDb(id, laptop.database)).toBeUndefined()
  await laptop.client.readInventory()
  expect(laptop.client.status().availableWorkspaces).toMatchObject([{ id: cloudId, wasDeletedHere: true }])

  // An earlier version left the team behind, and this cloud doesn't tell a desktop what the desktop sent itself.
  const left = laptop.createTeam(id, team)
  // Gives the leftover row the id of the shared team, so that matching meets a team that already
  // exists under the deleted workspace's id.
  laptop.database.prepare('UPDATE teams SET id = ? WHERE id = ?').run(made.id, left.id)
  cloud.setup.echoes = false
  const again = laptop.createWorkspaceInDb(laptop.database, 'New').id
  await laptop.client.adoptWorkspace({ workspaceId: again, mode: 'match', cloudWorkspaceId: cloudId })
  const nameOn = (computer: Computer, workspaceId: string) =>
    computer.getWorkspaceFromDb(workspaceId, computer.database)?.name
  // The laptop sent this name itself. It has to come back although the cloud leaves out the
  // laptop's own changes.
  expect(nameOn(laptop, again)).toBe('Ships')
  // The cloud's name wins over the "Day watch" that was in conflict when the workspace was
  // deleted, and the leftover team moves to the new workspace.
  expect(laptop.getTeam(made.id)).toMatchObject({ name: 'Night watch', quartzmillWorkspaceId: again })

  // The workspace has another id on the laptop than on the desk, and changes still reach both.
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
  // This second theme change stays in the queue, because its push breaks.
  desk.setPreference('default', 'theme', 'glacier')
  cloud.on(/push/, 'break', 1)
  await desk.client.syncNow()
  const other = desk.createWorkspaceInDb(desk.database, 'Other').id
  desk.setPreference(other, 'theme', 'glacier')
  await desk.client.adoptWorkspace({ workspaceId: other, mode: 'create' })
  // Both workspaces have a preference with the entity id 'theme', so a queue that went by this id
  // alone would take the one for a successor of the other.
  const themes = sentTo(cloud).filter(({ entityId, data }) => entityId === 'theme' && data)
  expect(themes.at(-1)).toMatchObject({ workspaceId: desk.findCloudWorkspaceId(desk.database, other) })
})

test('a workspace that is deleted in the cloud stays here, and can be created there again', async () => {
  const { cloud, signIn, desk, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  const there = { entityType: 'team', workspaceId: cloudId, entityId: made.id } as const
  const { data: before } = cloud.setup.find(there)!
  // The team now differs on both sides, which gives the first conflict. The workspace with the id
  // 'default' gives the second, and "Passing" comes down without a question.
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
  // With the workspaces gone from the cloud, there is nothing left to decide: both questions are
  // dropped, while the desk keeps its team.
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle', conflicts: [] })
  expect(desk.getTeam(made.id)).toBeDefined()
  const late = await signIn('Late')
  await late.client.syncNow()
  // A computer that signs in later gets none of the deleted workspaces, just the one it started
  // with.
  expect(late.listWorkspacesFromDb(late.database).map(each => each.id)).toEqual(['default'])

  // Somebody brings the deleted workspace back.
  const data = { name: 'Ferries', slug: 'ferries', icon: null, sortOrder: 1 }
  cloud.setup.write({ entityType: 'workspace', workspaceId: cloudId, entityId: id, data })
  for (const { client } of [late, desk]) await client.syncNow()
  // The team was not written again. It has to come along with the workspace, also to a computer
  // that passed over it while the workspace was deleted.
  expect(late.getTeam(made.id)).toBeDefined()
  cloud.setup.write({ entityType: 'workspace', workspaceId: cloudId, entityId: id, data: null })
  for (const { client } of [late, desk]) await client.syncNow()

  await desk.client.adoptWorkspace({ workspaceId: id, mode: 'create' })
  // The late computer still has a workspace of this id from before the second deletion, so the new
  // creation makes it ask.
  const [asks] = (await late.client.syncNow()).conflicts
  await late.client.resolveConflict({ operationId: asks!.operationId, resolution: 'keep_cloud' })
  await sendsNothing(cloud, desk, late)
  // Both must be bound to the same cloud workspace; otherwise later changes would part ways.
  expect(late.findCloudWorkspaceId(late.database, id)).toBe(desk.findCloudWorkspaceId(desk.database, id))
})

test('reading the history again undoes no deletion, and takes in what another workspace stood in the way of', async () => {
  const { cloud, desk, laptop, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  // There is no sync after this, so the deletion is still waiting when the adoption below runs.
  // The cloud's older record of the team must not bring it back.
  laptop.deleteTeam(made.id)
  // The cloud gets another workspace with an id and a slug that are taken on both computers.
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
  // The newcomer has the same id, but the workspace that is here stays bound to its own cloud
  // workspace.
  expect(laptop.findCloudWorkspaceId(laptop.database, id)).toBe(cloudId)
  const bound = laptop.read<{ id: string; slug: string }>(
    'SELECT id, slug FROM quartzmill_workspaces WHERE cloud_workspace_id = ?',
    other,
  )
  expect(bound).toHaveLength(1)
  // The other workspace is taken in under a new local id, since its own is taken.
  expect(bound[0]!.id).not.toBe(id)
})

test('a large team arrives in several syncs, which says so', async () => {
  const { desk, laptop, id } = await shareWorkspace()
  const { id: teamId } = desk.createTeam(id, team)
  // A team with 120 people makes more changes than one sync sends, so the rest has to wait for the
  // next.
  const people = Array.from({ length: 120 }, (_, sortOrder) => ({ displayName: 'Ada', sortOrder }))
  desk.setTeamMembers(teamId, people)
  const message = 'There is more to send than one sync takes. Sync again to go on.'
  expect(await desk.client.syncNow()).toMatchObject({ status: 'idle', message })
  expect(await desk.client.syncNow()).not.toHaveProperty('message')
  await laptop.client.syncNow()
  expect(laptop.listTeamMembers(teamId)).toHaveLength(people.length)
})

test('a workspace of another account waits for it, and goes on where it was', async () => {
  const { cloud, signInOn, desk, laptop, id, cloudId } = await shareWorkspace()
  const made = desk.createTeam(id, team)
  await desk.client.syncNow()
  await laptop.client.syncNow()
  const renamed = desk.createTeam(id, { ...team, name: 'Pilots' })
  // The cloud has the new team, but the desk doesn't know. The rename to "Tugs" comes on top of
  // this unanswered change and has to survive the other account's visit.
  cloud.on(/push/, loseAnswer, 1)
  await desk.client.syncNow()
  desk.updateTeam(renamed.id, { name: 'Tugs' })

  // The changes of the next account are numbered like those of this one.
  const other = await openAccount()
  other.cloud.setup.addWorkspace('theirs', 'Pilots')
  // The guest's client works on the desk's own database, so the first account's workspace and its
  // waiting changes are there too.
  const guest = other.signInOn(desk)
  desk.updateTeam(made.id, { name: 'Night watch' })
  // While the account's workspaces aren't known, those of the other account are sent as well, and refused.
  other.cloud.on(/connections/, 'break', 1)
  expect((await guest.syncNow()).conflicts).toHaveLength(2)
  const before = sentTo(other.cloud).length
  // Once the account's workspaces can be listed, the refused changes no longer count as the
  // guest's: they are neither pending nor in conflict.
  expect(await guest.syncNow()).toMatchObject({ status: 'idle', pendingOperations: 0, conflicts: [] })
  await guest.adoptWorkspace({ workspaceId: 'default', mode: 'create' })
  expect(
    sentTo(other.cloud)
      .slice(before)
      .map(({ workspaceId }) => workspaceId),
  ).not.toContain(cloudId)
  // The guest's cloud has "theirs" and the adopted 'default', but nothing of the first account.
  expect(other.cloud.setup.workspaces()).toHaveLength(2)

  expect(desk.getWorkspaceFromDb('theirs', desk.database)?.name).toBe('Pilots')

  const again = signInOn(desk)
  expect(await again.syncNow()).toMatchObject({ status: 'idle', conflicts: [] })
  await laptop.client.syncNow()
  // This edit was made while the guest was signed in. It waited for the account that the team
  // belongs to.
  expect(laptop.getTeam(made.id)?.name).toBe('Night watch')
  expect(laptop.getTeam(renamed.id)?.name).toBe('Tugs')
  expect(cloud.setup.workspaces()).toHaveLength(1)
})

test('an account has all its workspaces here, though an earlier version did not note who was signed in before', async () => {
  const { desk } = await shareWorkspace()
  // Without a user id the stored state can't be told to be another account's. Going on from it
  // could skip what the new account has in its history.
  desk.database.exec('UPDATE cloud_setup_sync_state SET user_id = NULL')
  const other = await openAccount()
  other.cloud.setup.addWorkspace('theirs', 'Pilots')
  await other.signInOn(desk).syncNow()
  expect(desk.getWorkspaceFromDb('theirs', desk.database)?.name).toBe('Pilots')
})

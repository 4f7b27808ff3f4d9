/*
 * Takes workspaces through creating, switching, changing and deleting by request, each time on a
 * new store that begins with the workspace 'default'. The answers describe the workspace that is
 * shown, which need not be the one that was changed, so some checks read the rows directly.
 * Several tests leave a deletion running while something else happens, because its answer has to
 * fit the state at its end.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { mirrorsFolder } from '../../gitlab/mirrors/mirrorFolder'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { openTestStore, reopenTestStore } from '../../store/testing/openTestStore'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'
import { takeJiraSlot } from '../../sync/testing/takeJiraSlot'
import { finishSaving } from '../requests/saving'
import { ask } from '../testing'

const {
  appBootstrap,
  workspacesCreate,
  workspacesDelete,
  workspacesList,
  workspacesSetActive,
  workspacesUpdate,
} = workspaceRequests

/**
 * The id takes its provider from `fields`, not from the default 'jira' below it, so each caller
 * has to name one. Since `fields` is spread last, it can replace any of the others.
 */
const connection = (quartzmillWorkspaceId: string, fields: Partial<ConnectionSummary>) =>
  upsertConnectionToDb({
    id: `${fields.providerId} of ${quartzmillWorkspaceId}`,
    providerId: 'jira',
    displayName: 'Test',
    status: 'connected',
    quartzmillWorkspaceId,
    ...fields,
  })

beforeEach(() => void openTestStore())

test('creates a workspace, shows it now and after the next start', async () => {
  await ask(workspacesUpdate, { workspaceId: 'default', theme: 'glacier' })
  // No theme is given, so the new workspace begins with the 'glacier' of the one shown before. The
  // name is trimmed, and the unknown icon is dropped without failing the request.
  const created = await ask(workspacesCreate, { name: ' Team A ', icon: 'unicorn' })
  const { id, slug } = created.activeWorkspace
  expect(created).toMatchObject({ activeWorkspace: { name: 'Team A' }, preferences: { theme: 'glacier' } })
  expect(created.activeWorkspace).not.toHaveProperty('icon')
  expect(slug).toBe(`team-a-${id.slice(0, 8)}`)
  expect(created.workspaces.map(workspace => workspace.id)).toEqual(['default', id])

  reopenTestStore()
  // The same answer from a reopened store shows that the active workspace was kept on disk and not
  // just in memory.
  expect(await ask(appBootstrap)).toEqual(created)
  await ask(workspacesSetActive, { workspaceId: 'default' })
})

test('lists what each workspace is connected to', async () => {
  connection('default', { providerId: 'jira' })
  // Has a connection, but one in 'error', so its flag must be false.
  connection('default', { providerId: 'gitlab', status: 'error' })
  expect(await ask(workspacesList)).toEqual([
    expect.objectContaining({ id: 'default', jiraConnected: true, gitlabConnected: false }),
  ])
})

test('gives a workspace that is not shown its own name and colours', async () => {
  const { id } = (await ask(workspacesCreate, { name: 'Other' })).activeWorkspace
  // 'Other' is shown, so the answer keeps its name and its theme 'void', and the new name appears
  // only in the list. The slug ends in the first eight characters of the id, and 'default' has
  // just seven, hence 'home-default'.
  const changed = await ask(workspacesUpdate, { workspaceId: 'default', name: 'Home', theme: 'chaos' })
  expect(changed).toMatchObject({ activeWorkspace: { id, name: 'Other' }, preferences: { theme: 'void' } })
  expect(changed.workspaces[0]).toMatchObject({ name: 'Home', slug: 'home-default' })
  expect(getWorkspacePreferencesFromDb('default').theme).toBe('chaos')
  await expect(ask(workspacesUpdate, { workspaceId: 'gone', name: 'x' })).rejects.toThrow(
    'Workspace not found.',
  )
})

test('cancels the syncs of a workspace that is left or deleted, and no others', async () => {
  const { id } = (await ask(workspacesCreate, { name: 'Other' })).activeWorkspace
  const sync = takeJiraSlot(id)
  // This workspace is shown already, and `switchWorkspace` cancels only where the id changes, so
  // the sync goes on. Leaving for 'default' is what stops it.
  await ask(workspacesSetActive, { workspaceId: id })
  expect(sync.cancellation.cancelled).toBe(false)
  await ask(workspacesSetActive, { workspaceId: 'default' })
  expect(sync.cancellation.cancelled).toBe(true)
  await sync.free()
  // Begun for a workspace that is no longer shown, so no switch would cancel this sync: the
  // deletion itself has to.
  const leftBehind = takeJiraSlot(id)
  await ask(workspacesDelete, { workspaceId: id })
  expect(leftBehind.cancellation.cancelled).toBe(true)
  await leftBehind.free()
  await expect(ask(workspacesSetActive, { workspaceId: 'gone' })).rejects.toThrow('Workspace not found.')
})

test('deletes a workspace with its connections, mirrors and settings', async () => {
  await expect(ask(workspacesDelete, { workspaceId: 'default' })).rejects.toThrow(
    'The default workspace cannot be deleted.',
  )
  const { id } = (await ask(workspacesCreate, { name: 'Other' })).activeWorkspace
  const gitlab = connection(id, { providerId: 'gitlab' })
  const mirrors = mirrorsFolder(gitlab.id)
  // A folder within the mirrors, so that removing them has to reach below the top level.
  mkdirSync(join(mirrors, '7'), { recursive: true })
  const sync = takeJiraSlot(id)

  // Not awaited yet, so that the next steps fall into the time while the deletion runs. The
  // connection added then has to be gone at the end, too.
  const deletion = ask(workspacesDelete, { workspaceId: id })
  // This connection was being tested when the deletion began.
  connection(id, { providerId: 'jira' })
  // The window may be closed at once.
  await finishSaving()
  // Checked before the deletion's answer is awaited: waiting for the saving alone must be enough
  // to have the mirrors removed.
  expect(existsSync(mirrors)).toBe(false)
  const left = await deletion
  expect(left).toMatchObject({
    activeWorkspace: { id: 'default' },
    appPreferences: { lastActiveWorkspaceId: 'default' },
    workspaces: [{ id: 'default' }],
  })
  expect(sync.cancellation.cancelled).toBe(true)
  // The second entry brings its own condition into the query. Connections can be counted over the
  // whole table, since 'default' has none here.
  for (const table of ['connections', `user_preferences WHERE key = 'workspace:${id}'`])
    expect(getDb().prepare(`SELECT count(*) FROM ${table}`).pluck().get()).toBe(0)
  await sync.free()
})

test('tells of the workspace that is shown when the deletion ends', async () => {
  const { id: doomed } = (await ask(workspacesCreate, { name: 'Doomed' })).activeWorkspace
  connection(doomed, { providerId: 'gitlab' })
  const { id } = (await ask(workspacesCreate, { name: 'Other' })).activeWorkspace
  // Begins while 'Other' is shown, and the switch comes before the answer is awaited. The answer
  // must name 'default', or the page would be rebuilt for a workspace that the user has left.
  const deletion = ask(workspacesDelete, { workspaceId: doomed })
  await ask(workspacesSetActive, { workspaceId: 'default' })
  expect(await deletion).toMatchObject({ activeWorkspace: { id: 'default' } })

  // Another copy of the application deleted the one that this copy shows.
  await ask(workspacesSetActive, { workspaceId: id })
  // Removes the row behind this copy's back, so its active id points to nothing. The bootstrap
  // then falls back to 'default' and switches to it, which also corrects the stored
  // `lastActiveWorkspaceId`.
  getDb().prepare('DELETE FROM quartzmill_workspaces WHERE id = ?').run(id)
  expect(await ask(appBootstrap)).toMatchObject({
    activeWorkspace: { id: 'default' },
    appPreferences: { lastActiveWorkspaceId: 'default' },
  })
})

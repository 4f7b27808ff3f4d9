/*
 * Sends workspaces to a file and back through the export and import requests, with both dialogs
 * replaced so that they answer with a path in the data folder. `current` and `legacy` are valid
 * bundles of the two versions. Tests spread `current` and change a part of it, so that a refusal
 * can be put down to that part. What travels, which secrets survive, how names are cut and what a
 * failure leaves behind are all checked on the stored rows or the answers.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import type * as Dialogs from '../../../platform/system/dialogs'
import { gitlabRequests } from '../../../shared/gitlab/gitlab'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { readSecret, storeSecret } from '../../store/connections/connectionSecrets'
import { listConnectionsFromDb, upsertConnectionToDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { openTestStore } from '../../store/testing/openTestStore'
import {
  getWorkspacePreferencesFromDb,
  saveWorkspacePreferencesToDb,
} from '../../store/workspaces/preferences'
import { ask } from '../testing'

/**
 * Vitest lifts `vi.mock` above the imports, so the functions that its factory spreads have to be
 * lifted too. The rest of the module stays real.
 */
const dialogs = vi.hoisted(() => ({ showSaveDialog: vi.fn(), showOpenDialog: vi.fn() }))
vi.mock('../../../platform/system/dialogs', async importOriginal => ({
  ...(await importOriginal<typeof Dialogs>()),
  ...dialogs,
}))

const { workspacesCreate, workspacesExport, workspacesImport, workspacesList } = workspaceRequests

/**
 * Worked out at each call, because the data folder is asked for only once `openTestStore` has run.
 */
const file = () => join(dataFolder(), 'bundle.json')
const importBundle = (bundle: object) => {
  writeFileSync(file(), JSON.stringify(bundle))
  return ask(workspacesImport)
}

beforeEach(() => {
  openTestStore()
  dialogs.showSaveDialog.mockResolvedValue(file())
  dialogs.showOpenDialog.mockResolvedValue(file())
})

const jira = { providerId: 'jira', displayName: 'Jira', baseUrl: 'https://acme.example', status: 'connected' }
/**
 * The unknown `added` must do no harm: preferences may hold more than this version knows, while
 * the bundle, its workspace and its connections may not.
 */
const current = {
  version: 2,
  exportedAt: '2025-03-01T09:30:00Z',
  workspace: { name: 'Acme', slug: 'acme', cloudManaged: false },
  preferences: { theme: 'chaos', added: 'by a later version' },
  connections: [{ ...jira, authMode: 'local', secrets: {} }],
}
/**
 * The first version's schema is loose. It takes any string as the date and drops the unknown
 * `extra` on all three levels instead of refusing the file.
 */
const legacy = {
  version: 1,
  exportedAt: 'yesterday',
  extra: 1,
  workspace: { name: 'Acme', slug: 'acme', extra: 1 },
  preferences: {},
  connections: [{ ...jira, secrets: { apiToken: 'works' }, extra: 1 }],
}

test('a workspace travels in a file, without credentials', async () => {
  const { id } = (await ask(workspacesCreate, { name: 'Team A', icon: 'rocket', theme: 'glacier' }))
    .activeWorkspace
  const connect = (providerId: string, status: 'connected' | 'error') =>
    upsertConnectionToDb({
      id: providerId,
      quartzmillWorkspaceId: id,
      providerId,
      displayName: providerId,
      status,
    })
  connect('jira', 'connected')
  // Only connections with the status 'connected' are exported, so this one must be missing from
  // the file.
  connect('gitlab', 'error')
  storeSecret('jira', 'apiToken', 'top secret')
  const preferences = getWorkspacePreferencesFromDb(id)
  // Both ids begin with the id of the connection, here 'jira'. The import gives the connection a
  // new id and swaps just that beginning: what follows, such as ':user:557058:ada', stays as it
  // is, with its further colon.
  const ids = { myJiraUserId: 'jira:user:557058:ada', activeJiraSpaceId: 'jira:project:1' }
  saveWorkspacePreferencesToDb(id, { ...preferences, ...ids })

  expect(await ask(workspacesExport, { workspaceId: id })).toEqual({ exported: true, path: file() })
  expect(dialogs.showSaveDialog).toHaveBeenCalledWith(
    expect.objectContaining({ suggestedName: 'team-a-quartzmill.json' }),
  )
  const text = readFileSync(file(), 'utf8')
  expect(text).not.toContain('top secret')
  expect(JSON.parse(text).connections).toEqual([
    { providerId: 'jira', displayName: 'jira', status: 'connected', authMode: 'local', secrets: {} },
  ])

  const { bootstrap, ...result } = await ask(workspacesImport)
  expect(result).toEqual({ imported: true })
  const [imported] = listConnectionsFromDb(bootstrap?.activeWorkspace.id)
  expect(bootstrap?.preferences).toMatchObject({
    myJiraUserId: `${imported!.id}:user:557058:ada`,
    activeJiraSpaceId: `${imported!.id}:project:1`,
  })
  expect(bootstrap).toMatchObject({
    activeWorkspace: { name: 'Team A', icon: 'rocket' },
    preferences: { theme: 'glacier' },
  })
  expect(bootstrap?.activeWorkspace.id).not.toBe(id)
})

test('only an earlier file brings credentials, and a cloud-managed one waits for the sign-in', async () => {
  const earlier = await importBundle(legacy)
  expect(earlier.warnings).toEqual([expect.stringContaining('legacy v1 workspace bundle')])
  const [connection] = listConnectionsFromDb(earlier.bootstrap?.activeWorkspace.id)
  expect(connection).toMatchObject({ status: 'connected', authMode: 'local' })
  expect(readSecret(connection!.id, 'apiToken')).toBe('works')

  // A file of the second version may name a secret, but its schema empties them all. The
  // connection is therefore stored without a token, and the sync of the workspace now shown finds
  // no credentials.
  const secrets = { personalAccessToken: "a stranger's" }
  await importBundle({
    ...current,
    connections: [{ ...current.connections[0], providerId: 'gitlab', secrets }],
  })
  await expect(ask(gitlabRequests.gitlabSync)).rejects.toThrow('GitLab credentials are missing.')

  // The file says 'connected', but a cloud-managed workspace is stored as 'disconnected'. The mode
  // and the cloud connection's id are kept for the later sign-in.
  const managed = await importBundle({
    ...current,
    workspace: { ...current.workspace, cloudManaged: true },
    connections: [{ ...jira, authMode: 'cloud', cloudConnectionId: 'c', secrets: {} }],
  })
  expect(managed.warnings).toEqual([expect.stringContaining('Cloud-managed credentials')])
  expect(listConnectionsFromDb(managed.bootstrap?.activeWorkspace.id)).toMatchObject([
    { status: 'disconnected', authMode: 'cloud', cloudConnectionId: 'c' },
  ])
})

test('a name is cut where the back end ends it, and a byte order mark does no harm', async () => {
  // One visible character of five UTF-16 units: two for the person, then the joiner, the plane and
  // the variation selector. After 77 letters and a space it fills the places 78 to 82, so a cut at
  // 80 would split it. The cut moves back to 78, and trimming takes the space, which leaves 77
  // letters.
  const pilot = '\u{1F9D1}\u200D\u2708\uFE0F'
  for (const [name, kept] of [
    ['W'.repeat(90), 'W'.repeat(80)],
    [`${'W'.repeat(77)} ${pilot}`, 'W'.repeat(77)],
  ]) {
    writeFileSync(
      file(),
      `\uFEFF${JSON.stringify({ ...current, workspace: { ...current.workspace, name } })}`,
    )
    expect((await ask(workspacesImport)).bootstrap?.activeWorkspace.name).toBe(kept)
  }
})

test('says that a file of a later version needs that', async () => {
  // The extra key alone would have the file refused as no workspace. The number 3 decides the
  // message, because the version is looked at by itself once the bundle doesn't fit.
  await expect(importBundle({ ...current, version: 3, extra: 1 })).rejects.toThrow(
    'This file needs a newer QuartzMill.',
  )
})

// Each row replaces one part of a valid bundle. The version '3' is text and so doesn't count as a
// later one, the date has an offset where only UTC with a Z is taken, and the name ' ' is empty
// once trimmed.
test.each([
  { wrong: { version: '3' } },
  { wrong: { extra: 1 } },
  { wrong: { exportedAt: '2025-03-01T09:30:00+01:00' } },
  { wrong: { workspace: { ...current.workspace, extra: 1 } } },
  { wrong: { workspace: { ...current.workspace, name: ' ' } } },
  { wrong: { connections: [{ ...current.connections[0], extra: 1 }] } },
])('refuses a file with $wrong', async ({ wrong }) => {
  await expect(importBundle({ ...current, ...wrong })).rejects.toThrow(
    'This file is no QuartzMill workspace.',
  )
  expect(await ask(workspacesList)).toHaveLength(1)
})

test('closed dialogs and failures leave nothing behind', async () => {
  dialogs.showSaveDialog.mockResolvedValue(undefined)
  // Answers a single call, so the import further down gets the path from `beforeEach` again.
  dialogs.showOpenDialog.mockResolvedValueOnce(undefined)
  expect(await ask(workspacesExport, { workspaceId: 'default' })).toEqual({ exported: false })
  expect(await ask(workspacesImport)).toEqual({ imported: false })

  // The connection is stored after its workspace, in the same transaction. Failing here shows that
  // the workspace is rolled back as well, which leaves the default one alone in the list.
  getDb().exec(`CREATE TRIGGER full BEFORE INSERT ON connections BEGIN SELECT raise(ABORT, 'disk full'); END`)
  await expect(importBundle(current)).rejects.toThrow('disk full')
  expect(await ask(workspacesList)).toHaveLength(1)
})

/*
 * Checks what replacing, renewing and removing a connection does to everything that hangs on it:
 * secrets, sync records, warnings, teams, preferences, dismissed risks and mirrors on disk. The
 * same account keeps its connection id, while another account on the same site gets a new id to
 * which the references move. Some tests call replaceConnection directly with made-up connections;
 * others go through the requests, with served replies in place of GitLab or Jira. The key store is
 * mocked, so that a test can make it refuse or be absent.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { dataFolder } from '../../../platform'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { gitlabRequests } from '../../../shared/gitlab/gitlab'
import { jiraRequests } from '../../../shared/jira/jira'
import { workspaceRequests } from '../../../shared/workspaces/workspaces'
import { serveReplies } from '../../../test/support/serveReplies'
import { readSecret } from '../../store/connections/connectionSecrets'
import {
  listConnectionsFromDb,
  setConnectionLastSyncedAt,
  upsertConnectionToDb,
} from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { dismissRiskFlag, listActiveRiskFlags, storeRiskPass } from '../../store/insights/riskFlags'
import { listSyncFreshnessForWorkspace, upsertSyncFreshness } from '../../store/sync/syncFreshness'
import { createTeam, getTeam } from '../../store/teams/teams'
import { openTestStore } from '../../store/testing/openTestStore'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { ask } from '../testing'
import { getPreferences } from '../workspaces/preferences'
import { listConnections } from './connectionList'
import { replaceConnection } from './connectProvider'

/**
 * The mock below is set up before this line runs, since vitest lifts it above the imports. That
 * works because its functions read this object only when they are called.
 */
const keyStore = { refuses: false, isThere: true }
vi.mock('../../../platform/textProtection', () => ({
  canProtectText: () => keyStore.isThere,
  // The prefix stands in for real protection. unprotectText cuts off just as many characters, so
  // the two must change together.
  protectText(text: string) {
    if (keyStore.refuses) throw new Error('The key store is full.')
    return Buffer.from(`protected ${text}`)
  },
  unprotectText: (bytes: Buffer) => bytes.toString().slice('protected '.length),
}))

const { gitlabConnect, gitlabDisconnect } = gitlabRequests
const { workspacesCreate, workspacesDelete } = workspaceRequests

const jira = (id: string, baseUrl = 'https://acme.example'): ConnectionSummary => ({
  id,
  quartzmillWorkspaceId: '',
  providerId: 'jira',
  displayName: 'Jira',
  baseUrl,
  status: 'connected',
})

/**
 * Stores a freshness record that asks for attention, in the default workspace; `warnings` reads
 * back which providers still have one.
 */
const warn = (providerId: 'jira' | 'confluence' | 'gitlab') =>
  upsertSyncFreshness({
    workspaceId: 'default',
    providerId,
    scopeType: 'provider',
    scopeKey: providerId,
    freshness: 'needs_attention',
  })
const warnings = () =>
  listSyncFreshnessForWorkspace('default').flatMap(({ providerId, freshness }) =>
    freshness === 'needs_attention' ? providerId : [],
  )

/**
 * One reply for each id, in order, so the ids say which account each attempt to connect will find.
 */
async function serveGitLab(...accountIds: number[]) {
  const user = { name: '', username: 'ada', email: 'ada@acme.example' }
  const { url, asked } = await serveReplies(accountIds.map(id => ({ body: { ...user, id } })))
  return { input: { host: url.replace('127.0.0.1', 'localhost'), personalAccessToken: 'glpat-12345' }, asked }
}

beforeEach(() => {
  // Changed in place, since the mock holds on to this very object. Without the reset, a store that
  // refuses would carry over into the next test.
  Object.assign(keyStore, { refuses: false, isThere: true })
  openTestStore()
})

test('a new token for the same account replaces the secret and nothing else', async () => {
  // The two addresses differ only in the case of a letter and have to count as one account.
  await replaceConnection({ ...jira('kept'), accountEmail: 'Ada@acme.example' }, { apiToken: 'expired' })
  // A sync record under the connection's id. It would go with the connection if the renewal
  // removed and recreated it.
  getDb().exec(`INSERT INTO sync_metadata (id, connection_id, provider_id, scope, metadata_json, last_synced_at)
                VALUES ('kept:x', 'kept', 'jira', 'x', '{}', '')`)
  for (const providerId of ['jira', 'confluence', 'gitlab'] as const) warn(providerId)

  const renewed = { ...jira('new'), accountEmail: 'ada@acme.example' }
  expect(await replaceConnection(renewed, { apiToken: 'fresh' })).toMatchObject({ id: 'kept' })
  expect(listConnectionsFromDb().map(connection => connection.id)).toEqual(['kept'])
  // The fresh secret is filed under the id that was kept, and nothing is left under the id that
  // was offered.
  expect([readSecret('kept', 'apiToken'), readSecret('new', 'apiToken')]).toEqual(['fresh', undefined])
  expect(getDb().prepare('SELECT connection_id FROM sync_metadata').pluck().all()).toEqual(['kept'])
  // A Jira connection serves Confluence as well, so both of their warnings go and GitLab's stays.
  expect(warnings()).toEqual(['gitlab'])
  // Only the warnings go: when the services were last checked and synced stays known.
  expect(listSyncFreshnessForWorkspace('default')).toHaveLength(3)
})

test('without a key store a connection says that its token will be forgotten', async () => {
  // The list also has entries for providers that aren't connected, so the checks look for a true
  // anywhere in it.
  const isForSession = () => listConnections().map(connection => !!connection.isForSession)
  await replaceConnection(jira('kept'), { apiToken: 'token' })
  expect(isForSession()).not.toContain(true)
  // From here on nothing can be protected. The same token is stored again, and the connection must
  // now say that it lasts for the session only.
  keyStore.isThere = false
  expect(await replaceConnection(jira('kept'), { apiToken: 'token' })).toMatchObject({ isForSession: true })
  expect(isForSession()).toContain(true)
})

test('teams and settings stay on their people and projects when their site is connected again', async () => {
  await replaceConnection(jira('old'), { apiToken: 'token' })
  // Says that the connection has been synced here. The next test, about an exported workspace,
  // sets no such time, and there the chosen person isn't carried over.
  setConnectionLastSyncedAt('old', '2026-12-01T08:00:00.000Z')
  const { id } = createTeam('default', {
    name: 'Core',
    jiraConnectionId: 'old',
    jiraProjectId: 'old:project:1',
    gitlabProjectIds: [],
    activityWindowHours: 24,
    audioEnabled: true,
    transcriptionEnabled: false,
  })
  saveWorkspacePreferencesToDb('default', { myJiraUserId: 'old:user:ada' })

  // Another person at the same site: the slash at the end makes no difference, but the email makes
  // it another account and so a new id.
  const colleague = { ...jira('new', 'https://acme.example/'), accountEmail: 'bo@acme.example' }
  await replaceConnection(colleague, { apiToken: 'fresh' })
  // Only the part before the first colon changes: old:project:1 becomes new:project:1.
  expect(getTeam(id)).toMatchObject({ jiraConnectionId: 'new', jiraProjectId: 'new:project:1' })
  expect(getPreferences().myJiraUserId).toBe('new:user:ada')

  // Another site takes over the workspace's connection, but the team goes on pointing at `new`.
  // That is how it can be found again when the first site returns.
  await replaceConnection(jira('elsewhere', 'https://other.example'), { apiToken: 'token' })
  expect(getTeam(id)).toMatchObject({ jiraConnectionId: 'new' })
  const risk = { kind: 'stuck_ticket' as const, title: 'PAY-1 is stuck', evidence: {} }
  // Stores a risk pass with the same risk on ticket 1, under the connection given.
  const find = (connectionId: string) =>
    storeRiskPass('default', new Date().toISOString(), [{ ...risk, targetId: `${connectionId}:ticket:1` }])
  find('new')
  dismissRiskFlag(listActiveRiskFlags('default', new Date())[0]!.id)
  // This disconnects `elsewhere`. The next connection goes to the first address again, so its
  // former connection is `new`, the last one at that site, and not the one just removed.
  await ask(jiraRequests.jiraDisconnect)
  // The page keeps its sprint reports by these ids.
  expect(await replaceConnection(jira('back'), { apiToken: 'token' })).toMatchObject({ formerId: 'new' })
  // The same risk is found under the new id. It has to stay dismissed, which works only if the
  // dismissal moved from `new` to `back`.
  find('back')
  expect(listActiveRiskFlags('default', new Date())).toEqual([])
  expect(getTeam(id)).toMatchObject({ jiraConnectionId: 'back', jiraProjectId: 'back:project:1' })
})

test('whoever connects a workspace that a colleague exported is somebody else', async () => {
  // Written straight to the store, without a secret, as a workspace that comes from somebody else
  // would bring it.
  upsertConnectionToDb({ ...jira('old'), quartzmillWorkspaceId: 'default', accountEmail: 'ada@acme.example' })
  saveWorkspacePreferencesToDb('default', { myJiraUserId: 'old:user:ada' })
  await replaceConnection({ ...jira('new'), accountEmail: 'bo@acme.example' }, { apiToken: 'fresh' })
  // The id must not simply move to new:user:ada, or the new user would be taken for the colleague.
  expect(getPreferences().myJiraUserId).toBeUndefined()
})

test('a connection without a proper address, as an imported one may be, can be replaced', async () => {
  // The address has no scheme, so URL can't parse it. Comparing the sites must not throw on that,
  // or the connection could never be replaced.
  upsertConnectionToDb({ ...jira('imported', 'acme.example'), quartzmillWorkspaceId: 'default' })
  await replaceConnection(jira('new'), { apiToken: 'token' })
  expect(listConnectionsFromDb().map(connection => connection.id)).toEqual(['new'])
})

test('a key store that refuses leaves the working connection as it was', async () => {
  await replaceConnection(jira('old'), { apiToken: 'works' })
  getDb().exec(`INSERT INTO sync_metadata (id, connection_id, provider_id, scope, metadata_json, last_synced_at)
                VALUES ('old:x', 'old', 'jira', 'x', '{}', '')`)
  // Without a key, a new one has to be protected.
  getDb().exec(`DELETE FROM credential_key`)
  warn('jira')
  // Set only now, since the first connection needed a store that works.
  keyStore.refuses = true
  await expect(replaceConnection(jira('new'), { apiToken: 'lost' })).rejects.toThrow('The key store is full.')

  // The failure has to leave all four as they were: the connection, its sync record, its secret
  // and its warning.
  expect(listConnectionsFromDb().map(connection => connection.id)).toEqual(['old'])
  expect(getDb().prepare('SELECT connection_id FROM sync_metadata').pluck().all()).toEqual(['old'])
  expect(getDb().prepare('SELECT connection_id FROM credential_secrets').pluck().all()).toEqual(['old'])
  expect(warnings()).toEqual(['jira'])
})

test('connects and disconnects GitLab, mirrors on disk included', async () => {
  // Three attempts to connect: account 7, the same one again, then account 8.
  const { input, asked } = await serveGitLab(7, 7, 8)
  // The path behind the host is dropped: baseUrl below is the bare address.
  const first = await ask(gitlabConnect, { ...input, host: `${input.host}/groups/` })
  expect(first).toMatchObject({
    quartzmillWorkspaceId: 'default',
    displayName: 'GitLab - ada',
    atlassianSiteId: '7',
    baseUrl: input.host,
    accountEmail: 'ada@acme.example',
    status: 'connected',
  })
  expect(asked[0]).toMatchObject({ path: '/api/v4/user', headers: { 'private-token': 'glpat-12345' } })

  const mirrorsOf = ({ id }: ConnectionSummary) => join(dataFolder(), 'git-mirrors', id)
  mkdirSync(mirrorsOf(first), { recursive: true })
  // The same account keeps its id, and so its mirrors on disk stay.
  expect(await ask(gitlabConnect, input)).toMatchObject({ id: first.id })
  expect(existsSync(mirrorsOf(first))).toBe(true)
  // Account 8 replaces account 7, whose mirrors have to be gone by the time the request is
  // answered.
  const second = await ask(gitlabConnect, input)
  expect(existsSync(mirrorsOf(first))).toBe(false)

  warn('gitlab')
  mkdirSync(mirrorsOf(second), { recursive: true })
  const left = await ask(gitlabDisconnect)
  // Disconnecting doesn't take GitLab off the list; its entry says disconnected.
  expect(left.find(({ providerId }) => providerId === 'gitlab')).toMatchObject({ status: 'disconnected' })
  expect(existsSync(mirrorsOf(second))).toBe(false)
  expect(warnings()).toEqual([])
  expect(readSecret(second.id, 'personalAccessToken')).toBeUndefined()
  // Now there is nothing to remove, which isn't an error and gives the same list.
  expect(await ask(gitlabDisconnect)).toEqual(left)
})

test.each([
  { what: 'belongs to the workspace in which it was asked for', isDeleted: false },
  { what: 'is not kept for a workspace that was deleted meanwhile', isDeleted: true },
])('a connection $what', async ({ isDeleted }) => {
  let release = () => {}
  // Holds GitLab's reply back until `release` is called, so that the workspace can change while
  // the credentials are being tested.
  const after = new Promise<void>(resolve => {
    release = resolve
  })
  const { url } = await serveReplies([{ body: { id: 7, username: 'ada' }, after }])
  const host = url.replace('127.0.0.1', 'localhost')
  // A workspace is active as soon as it is created, so the connection is asked for in this one.
  const asked = (await ask(workspacesCreate, { name: 'One client' })).activeWorkspace.id
  const connecting = ask(gitlabConnect, { host, personalAccessToken: 'glpat-12345' })
  // Makes another workspace active while the request still waits for its reply.
  await ask(workspacesCreate, { name: 'Another client' })
  if (isDeleted) await ask(workspacesDelete, { workspaceId: asked })
  release()

  if (isDeleted) await expect(connecting).rejects.toThrow('Workspace not found.')
  else expect(await connecting).toMatchObject({ quartzmillWorkspaceId: asked })
  expect(listConnectionsFromDb()).toHaveLength(isDeleted ? 0 : 1)
  // The store counts the connections of all workspaces, while this list is the active one's. The
  // connection must not turn up there in either case.
  expect(listConnections().every(({ status }) => status === 'disconnected')).toBe(true)
})

test('a failed test of new credentials changes nothing', async () => {
  await replaceConnection(jira('old'), { apiToken: 'works' })
  const { url } = await serveReplies([{ status: 401 }])
  const site = url.replace('127.0.0.1', 'localhost')
  const typed = { site, email: 'ada@acme.example', apiToken: 'mistyped' }
  await expect(ask(jiraRequests.jiraConnect, typed)).rejects.toThrow('Jira rejected those credentials.')
  // The input's own check refuses this one and tells both faults in one message, a line for each.
  await expect(ask(jiraRequests.jiraConnect, { ...typed, email: 'ada', apiToken: 'half' })).rejects.toThrow(
    'The email is not a valid address.\nThe API token is too short: it needs at least 8 characters.',
  )
  expect(readSecret('old', 'apiToken')).toBe('works')
})

/*
 * Checks how connections are stored, replaced and removed, and what becomes of the rows and
 * settings that name their ids. The tests run real SQL against a store opened before each of them,
 * mostly through the store's own functions and otherwise by raw inserts. Mirrored ids begin with
 * their connection's id and a colon, as in `old:ticket:1`; both the removal of commit links and
 * the move to a new id are tested on that form.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import {
  createBrainstormDraft,
  listBrainstormDrafts,
  markBrainstormDraftCreated,
} from '../assistant/brainstormDrafts'
import { addBrainstormResource, listBrainstormResources } from '../assistant/brainstormResources'
import { createBrainstormSession } from '../assistant/brainstormSessions'
import { createAgentProposal, listAgentProposals } from '../assistant/proposals'
import { closeDb, getDb } from '../database'
import { takeCodeChanges } from '../gitlab/codeChanges'
import { listCommitTicketLinksForCommit, upsertCommitTicketLinks } from '../gitlab/commitTicketLinks'
import { upsertGitCommits } from '../gitlab/gitCommits'
import { listIdentityLinksFromDb, upsertIdentityLink } from '../gitlab/identityLinks'
import { listTeamMembers, setTeamMembers } from '../teams/teamMembers'
import { createTeam, getTeam } from '../teams/teams'
import { checkTestStore, openTestStore } from '../testing/openTestStore'
import { sampleCommit } from '../testing/sampleCommit'
import { getWorkspacePreferencesFromDb, saveWorkspacePreferencesToDb } from '../workspaces/preferences'
import { moveConnectionReferences } from './connectionReferences'
import {
  findConnectionByWorkspaceAndProviderFromDb,
  findConnectionForActiveWorkspace,
  getConnectionFromDb,
  listConnectionsFromDb,
  removeConnectionFromDb,
  setConnectionLastSyncedAt,
  upsertConnectionToDb,
} from './connections'

/**
 * Every call without changes means the same workspace and provider, so a second call with another
 * id replaces the first connection instead of adding one.
 */
const connect = (id: string, changes: Partial<ConnectionSummary> = {}) =>
  upsertConnectionToDb({
    id,
    quartzmillWorkspaceId: 'default',
    providerId: 'jira',
    displayName: 'Jira',
    status: 'connected',
    ...changes,
  })

// `void` drops the result, because Vitest would call a function returned from `beforeEach` as its
// cleanup.
beforeEach(() => void openTestStore())

test('a workspace has one connection for each provider', () => {
  connect('a', { baseUrl: 'https://team.example' })
  // A recognisable creation time shows later that replacing a row updates it in place:
  // `created_at` isn't among the columns that the upsert overwrites.
  getDb().exec(`UPDATE connections SET created_at = 'then', updated_at = 'then'`)
  connect('other', { quartzmillWorkspaceId: 'w' })
  connect('b', { accountEmail: 'ada@team.example' })

  const b = connect('b', { accountEmail: 'ada@team.example' })
  // `upsertConnectionToDb` returns its argument, not the row, so the default `authMode` is added
  // here. The strict comparison also proves that the `baseUrl` of "a" is gone.
  expect(findConnectionForActiveWorkspace('jira')).toStrictEqual({ ...b, authMode: 'local' })
  expect(getDb().prepare(`SELECT created_at FROM connections WHERE id = 'b'`).pluck().get()).toBe('then')
  expect(findConnectionByWorkspaceAndProviderFromDb('w', 'jira')?.id).toBe('other')
  // The row in workspace "w" holds this id. The upsert resolves only clashes of workspace and
  // provider, so a clash of ids still fails.
  expect(() => connect('other')).toThrow('UNIQUE')
  // Sorted here, because both rows may carry the same `updated_at`, which leaves their order open.
  expect(
    listConnectionsFromDb()
      .map(({ id }) => id)
      .sort(),
  ).toEqual(['b', 'other'])
  expect(listConnectionsFromDb('nowhere')).toEqual([])
})

test('the end of a sync is noted only where its connection is still stored', () => {
  connect('a')
  expect(setConnectionLastSyncedAt('a', 'now')).toBe(true)
  expect(getConnectionFromDb('a')?.lastSyncedAt).toBe('now')
  connect('b')
  // "b" took over the row of "a", so the update by the old id matches nothing. The earlier "now"
  // is gone as well, since the upsert writes null for a missing `lastSyncedAt`.
  expect(setConnectionLastSyncedAt('a', 'later')).toBe(false)
  expect(getConnectionFromDb('b')).not.toHaveProperty('lastSyncedAt')
})

/** Fills every column that has to be filled. */
function insert(table: string, values: Record<string, string>) {
  // Primary keys are asked for separately: SQLite may report them as nullable unless they are
  // declared NOT NULL.
  const columns = getDb()
    .prepare(`SELECT name FROM pragma_table_info(?) WHERE ("notnull" AND dflt_value IS NULL) OR pk`)
    .pluck()
    .all(table) as string[]
  // Fillers are built from the id, which keeps them distinct between rows: for the id
  // `jira:tickets`, a required column `x` gets `jira:tickets-x`. Given values come last and win.
  const row = { ...Object.fromEntries(columns.map(column => [column, `${values.id}-${column}`])), ...values }
  // The id always serves for the fillers, but is written only where the table requires a column of
  // that name.
  const names = Object.keys(row).filter(name => name !== 'id' || columns.includes('id'))
  getDb()
    .prepare(`INSERT INTO ${table} (${names}) VALUES (${names.map(name => `@${name}`)})`)
    .run(row)
}

const links = ['commit_changed_paths', 'commit_ticket_links', 'mr_ticket_links']

test('removing a connection removes everything under it, and nothing else', () => {
  // The tables come from the schema, so a new one with a `connection_id` fails this test until
  // removal covers it.
  const tables = getDb()
    .prepare(
      `SELECT m.name FROM sqlite_schema m JOIN pragma_table_info(m.name) c ON c.name = 'connection_id'
       WHERE m.type = 'table' AND m.name <> 'sync_runs'`,
    )
    .pluck()
    .all() as string[]
  connect('jira')
  connect('gitlab', { providerId: 'gitlab' })
  for (const connection_id of ['jira', 'gitlab']) {
    for (const table of tables) insert(table, { id: `${connection_id}:${table}`, connection_id })
    // These are the ids that the loop above has just given to the commit and the merge request.
    // `gitlab:git_commits` sorts between `gitlab:` and `gitlab;`, the range in which removal looks
    // for commit links.
    const commit_id = `${connection_id}:git_commits`
    const merge_request_id = `${connection_id}:gitlab_merge_requests`
    insert('commit_changed_paths', { id: connection_id, commit_id })
    // Both connections' links name Jira's ticket, so those of GitLab have to go because of their
    // commit or merge request, while the ticket stays.
    insert('commit_ticket_links', { id: connection_id, commit_id, ticket_id: 'jira:tickets' })
    insert('mr_ticket_links', { id: connection_id, merge_request_id, ticket_id: 'jira:tickets' })
  }

  // Jira still has rows in every table, so this removal deletes row by row. The second one finds
  // no other owner and empties whole tables.
  removeConnectionFromDb('gitlab')
  for (const table of tables)
    expect(getDb().prepare(`SELECT connection_id FROM ${table}`).pluck().all(), table).toEqual(['jira'])
  for (const table of ['connections', ...links])
    expect(getDb().prepare(`SELECT id FROM ${table}`).pluck().all(), table).toEqual(['jira'])
  checkTestStore()

  removeConnectionFromDb('jira')
  for (const table of [...tables, 'connections', ...links])
    expect(getDb().prepare(`SELECT count(*) FROM ${table}`).pluck().get(), table).toBe(0)
  checkTestStore()
})

test('the last commits go all at once, not one after another, and later ones are noticed again', () => {
  const commit = sampleCommit(1)
  upsertGitCommits('g', [commit])
  expect(takeCodeChanges()).toBe(true)
  // No other connection has commits, so the table is emptied at once, and that must not count as a
  // code change.
  removeConnectionFromDb('g')
  expect(takeCodeChanges()).toBe(false)
  upsertGitCommits('g', [commit])
  expect(takeCodeChanges()).toBe(true)
})

test('no text of a removed connection can be read from the file', () => {
  const file = getDb().name
  connect('a')
  // Each body has 17,000 characters, more than one page of SQLite's default size holds.
  for (const id of ['1', '2', '3'])
    insert('confluence_docs', { id, connection_id: 'a', body_md: 'Nobody may know. '.repeat(1000) })
  const isLegible = () => {
    // Closing the last handle brings the write-ahead log into the main file, the only one read
    // here. The next `getDb` opens it again.
    closeDb()
    return readFileSync(file).includes('Nobody may know')
  }
  expect(isLegible()).toBe(true)
  removeConnectionFromDb('a')
  expect(isLegible()).toBe(false)
})

test('what refers to a connection goes on under the one that replaces it', () => {
  // "older" begins with "old", so a move that compared prefixes without the colon would wrongly
  // change its ids too.
  const team = createTeam('default', {
    name: 'Payments',
    jiraConnectionId: 'old',
    jiraProjectId: 'old:project:1',
    gitlabConnectionId: 'older',
    gitlabProjectIds: ['old:gitlab-project:2', 'older:gitlab-project:1'],
    activityWindowHours: 24,
    audioEnabled: true,
    transcriptionEnabled: false,
  })
  setTeamMembers(team.id, [{ displayName: 'Ada', jiraUserId: 'old:user:ada', sortOrder: 0 }])
  connect('old')
  connect('older', { providerId: 'gitlab' })
  const people = {
    jiraUserId: 'old:user:ada',
    gitlabUserId: 'older:gitlab-user:7',
    linkSource: 'manual' as const,
  }
  upsertIdentityLink({ jiraConnectionId: 'old', gitlabConnectionId: 'older', ...people })
  removeConnectionFromDb('old')
  saveWorkspacePreferencesToDb('default', { myJiraUserId: 'old:user:ada', activeConfluenceSpaceId: 'PAY' })

  moveConnectionReferences('default', 'old', 'new')
  expect(listIdentityLinksFromDb('new', 'older')).toMatchObject([{ ...people, jiraUserId: 'new:user:ada' }])
  expect(getTeam(team.id)).toMatchObject({
    jiraConnectionId: 'new',
    jiraProjectId: 'new:project:1',
    gitlabConnectionId: 'older',
    gitlabProjectIds: ['new:gitlab-project:2', 'older:gitlab-project:1'],
  })
  expect(listTeamMembers(team.id)).toMatchObject([{ displayName: 'Ada', jiraUserId: 'new:user:ada' }])
  expect(getWorkspacePreferencesFromDb('default')).toEqual({
    myJiraUserId: 'new:user:ada',
    activeConfluenceSpaceId: 'PAY',
  })
})

test.each([
  { side: 'Jira', jira_user_id: 'new:user:ada', gitlab_user_id: 'g:gitlab-user:8' },
  { side: 'GitLab', jira_user_id: 'new:user:bob', gitlab_user_id: 'g:gitlab-user:7' },
])(
  'the newer of two matches of one person stays, when the older one is in its way in $side',
  ({ side, ...rival }) => {
    // Once moved, this match names `new:user:ada` and `g:gitlab-user:7`. Each rival shares exactly
    // one of the two.
    const people = { jira_user_id: 'old:user:ada', gitlab_user_id: 'g:gitlab-user:7' }
    const match = (id: string, jira_connection_id: string, updated_at: string, matched: typeof people) =>
      insert('identity_links', {
        id,
        jira_connection_id,
        updated_at,
        ...matched,
        gitlab_connection_id: 'g',
        quartzmill_workspace_id: 'default',
        link_source: 'manual',
        created_at: '2025',
      })
    for (const [own, ofAccount, left] of [
      ['2025-03-02', '2025-03-01', 'own'],
      ['2025-03-02', '2025-03-03', 'of the account'],
    ] as const) {
      // `beforeEach` doesn't run between the rounds of this loop.
      getDb().exec('DELETE FROM identity_links')
      match('own', 'old', own, people)
      match('of the account', 'new', ofAccount, rival)
      moveConnectionReferences('default', 'old', 'new')
      expect(listIdentityLinksFromDb('new', 'g').map(({ id }) => id)).toEqual([left])
    }
  },
)

test('proposals, brainstorms and commits still find their tickets under the connection that replaces theirs', () => {
  createAgentProposal('default', { kind: 'comment', contentMarkdown: 'Hi', targetId: 'old:ticket:1' })
  const { id: sessionId } = createBrainstormSession('default', { title: 'Ideas', status: 'active' })
  const repository = { sessionId, resourceType: 'gitlab_project', label: 'Shop' } as const
  addBrainstormResource({ ...repository, resourceId: 'older:gitlab-project:1' })
  addBrainstormResource({ sessionId, resourceType: 'ticket', label: 'PAY-1', resourceId: 'old:ticket:1' })
  // This id lies inside a list kept with the draft, so the move has to reach into that as well.
  const similarTickets = [{ id: 'old:ticket:1', key: 'PAY-1', title: 'Pay' }]
  const text = { title: 'Pay later', descriptionMarkdown: '', labels: [], similarTickets }
  const draft = createBrainstormDraft({ sessionId, ...text })
  markBrainstormDraftCreated(draft.id, 'old:ticket:2', 'PAY-2')
  const link = { id: 'l', commitId: 'a', jiraKey: 'PAY-1', linkSource: 'manual' } as const
  upsertCommitTicketLinks([{ ...link, ticketId: 'old:ticket:1' }])

  moveConnectionReferences('default', 'old', 'new')
  expect(listAgentProposals('default')).toMatchObject([{ targetId: 'new:ticket:1' }])
  expect(listBrainstormResources(sessionId).map(({ resourceId }) => resourceId)).toEqual([
    'older:gitlab-project:1',
    'new:ticket:1',
  ])
  expect(listCommitTicketLinksForCommit('a')).toEqual([{ ...link, ticketId: 'new:ticket:1' }])
  expect(listBrainstormDrafts(sessionId)).toMatchObject([
    { jiraTicketId: 'new:ticket:2', similarTickets: [{ id: 'new:ticket:1' }] },
  ])
})

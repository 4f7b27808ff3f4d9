/*
 * Opens stores of several ages and checks what the migration makes of them: a new file, the
 * earliest layout, one with standups, and ones with damaged preferences or a table in the way.
 * Each test hands openTestStore a function that fills the file before the steps run, then reads
 * the outcome through getDb. The helpers below turn columns, rows and preferences into plain
 * values, so that most checks are a single comparison.
 */
import { describe, expect, test } from 'vitest'
import { type Db, getDb } from './database'
import { writeEarliestFile, writeStandupFile } from './testing/earlierFiles'
import { checkTestStore, openTestStore, reopenTestStore } from './testing/openTestStore'
import { peekActiveWorkspaceId } from './workspaces/workspaceContext'

/**
 * Gives the column names in table order, and an empty string for a table that doesn't exist, which
 * the tests use to tell that one is absent.
 */
const columns = (table: string) =>
  getDb().prepare('SELECT name FROM pragma_table_info(?)').pluck().all(table).join(' ')
const rows = (query: string) => getDb().prepare(query).all()
const row = (query: string) => getDb().prepare(query).get()

function preferences(): Record<string, unknown> {
  // The escaped underscore is meant literally, so this leaves out the markers of migrateOnce, such
  // as brainstorm_v1.
  const stored = rows(`SELECT key, value FROM user_preferences WHERE key NOT LIKE '%\\_v1' ESCAPE '\\'`)
  // Records that hold an object are parsed, while plain text such as a workspace's notes stays a
  // string.
  return Object.fromEntries(
    (stored as { key: string; value: string }[]).map(({ key, value }) => [
      key,
      value.startsWith('{') ? JSON.parse(value) : value,
    ]),
  )
}

/** The whole schema and every row but those of the search indexes. */
function everything(database: Db) {
  // Temporary tables and triggers aren't listed in sqlite_schema, so what watchJiraChanges creates
  // anew at every start makes no difference here.
  const schema = database.prepare('SELECT type, name, sql FROM sqlite_schema ORDER BY rowid').all()
  const tables = (schema as { type: string; name: string }[])
    .filter(({ type, name }) => type === 'table' && !/_fts|_vec/.test(name))
    .map(({ name }) => [name, database.prepare(`SELECT * FROM ${name}`).all()])
  return { schema, tables }
}

describe('a new file', () => {
  test('holds the default workspace and its preferences', () => {
    openTestStore()
    expect(row('SELECT * FROM quartzmill_workspaces')).toMatchObject({
      id: 'default',
      name: 'Default',
      slug: 'default',
      icon: null,
      sort_order: 0,
      cloud_revision: 0,
      cloud_sync_mode: 'local',
    })
    expect(peekActiveWorkspaceId()).toBe('default')
    expect(preferences()).toEqual({
      app: { font: 'inter', agentRailWidth: 330, lastActiveWorkspaceId: 'default' },
      'workspace:default': {
        theme: 'void',
        agentScopeType: 'space',
        gitlabAutoSyncIntervalSeconds: 0,
        jiraAutoSyncIntervalSeconds: 0,
        confluenceAutoSyncIntervalSeconds: 0,
        radarMinBaselineEvents: 30,
        radarStuckMultiplier: 1.25,
        radarChurnMultiplier: 3,
      },
    })
  })

  test('has the current layout, which a second start leaves as it is', () => {
    const first = everything(openTestStore())
    // The order counts too: the rebuilt table has the workspace second, and
    // migrateCloudConnections appends its two columns at the end.
    expect(columns('connections')).toBe(
      'id quartzmill_workspace_id provider_id display_name atlassian_site_id base_url account_email status ' +
        'last_synced_at created_at updated_at auth_mode cloud_connection_id',
    )
    expect(columns('git_commits')).toMatch(
      / synced_at lines_added lines_deleted lines_total authored_at uncounted squashes_branch$/,
    )
    expect(columns('agent_messages')).toMatch(/ created_at tool_calls_json conversation_id$/)
    expect(columns('teams')).toMatch(/ transcription_enabled transcription_provider transcription_model$/)
    expect(columns('brainstorm_ticket_drafts')).toMatch(/ similar_json sent_at$/)
    expect(columns('standups')).toBe('')
    // A step that did its work again, or wrote a row with a new time, would show up as a
    // difference.
    expect(everything(reopenTestStore())).toEqual(first)
  })
})

describe('the earliest file', () => {
  test('arrives whole', () => {
    openTestStore(writeEarliestFile)
    checkTestStore()
    // What was workspace_id in the earliest layout arrives as atlassian_site_id, and both
    // connections go to the default workspace.
    expect(rows('SELECT id, quartzmill_workspace_id, atlassian_site_id, auth_mode FROM connections')).toEqual(
      [
        { id: 'j', quartzmill_workspace_id: 'default', atlassian_site_id: 'site-1', auth_mode: 'local' },
        { id: 'g', quartzmill_workspace_id: 'default', atlassian_site_id: null, auth_mode: 'local' },
      ],
    )
    // No connection matches the second link's jira_connection_id, so the subselect in
    // migrateIdentityLinks gives it NULL.
    expect(rows('SELECT id, quartzmill_workspace_id AS workspace FROM identity_links')).toEqual([
      { id: 'i1', workspace: 'default' },
      { id: 'i2', workspace: null },
    ])
    expect(preferences()).toMatchObject({
      app: { font: 'system', appIcon: 'sage', lastActiveWorkspaceId: 'default' },
      'workspace:default': { theme: 'glacier', jiraAutoSyncIntervalSeconds: 600 },
    })
    // The old record fits the schema as a whole, so migratePreferences deletes it after the split.
    expect(preferences()).not.toHaveProperty('default')
    expect(row('SELECT selected, deleted_at FROM projects')).toEqual({ selected: 0, deleted_at: null })
    expect(row('SELECT suppressed FROM commit_ticket_links')).toEqual({ suppressed: 0 })
    expect(row('SELECT body_md, version FROM confluence_docs')).toEqual({ body_md: null, version: null })
  })

  test('can be searched, and stays in step from then on', () => {
    const database = openTestStore(writeEarliestFile)
    // The index is named twice because FTS5 takes the table's name before MATCH to search all its
    // columns.
    const hits = (index: string, word: string) =>
      database.prepare(`SELECT count(*) FROM ${index} WHERE ${index} MATCH ?`).pluck().get(word)
    expect(
      ['tickets_fts', 'confluence_docs_fts', 'git_commits_fts'].map(index => hits(index, 'refund')),
    ).toEqual([1, 1, 1])
    // The old words must leave the index and the new ones enter it; "pays" finds "Pay" because the
    // index reduces words to their stems.
    database.exec(`UPDATE git_commits SET title = 'Pay them once', message = ''`)
    expect([hits('git_commits_fts', 'refund'), hits('git_commits_fts', 'pays')]).toEqual([0, 1])
    checkTestStore()
    database.exec('DELETE FROM git_commits; DELETE FROM tickets')
    checkTestStore()
    expect(hits('tickets_fts', 'refund')).toBe(0)
  })

  test('keeps the tickets that share a key; a new file never gets any', () => {
    // The copy gets another id and external_id but the same key, so only a rule on keys can refuse
    // it.
    const second = `INSERT INTO tickets SELECT id || 'x', connection_id, project_id, sprint_id, provider_id,
      external_id || 'x', url, key, title, description_md, status_id, assignee_id, reporter_id, priority, labels_json,
      custom_fields_json, created_at, updated_at, deleted_at, former_sprints_json FROM tickets LIMIT 1`
    openTestStore(writeEarliestFile).exec(second)
    expect(rows('SELECT id FROM tickets')).toHaveLength(3)
    // With one of the two tickets gone before the steps run, no key is shared, the unique index
    // can be created, and the same copy fails.
    const one = openTestStore(database => {
      writeEarliestFile(database)
      database.exec(`DELETE FROM tickets WHERE external_id = '11'`)
    })
    expect(() => one.exec(second)).toThrow('UNIQUE')
  })
})

test('standups become teams, and each workspace gets the theme', () => {
  openTestStore(writeStandupFile)
  expect(row('SELECT id, name, audio_enabled, transcription_enabled FROM teams')).toEqual({
    id: 't1',
    name: 'Platform',
    audio_enabled: 1,
    transcription_enabled: 0,
  })
  expect(row('SELECT team_id, display_name FROM team_members')).toEqual({
    team_id: 't1',
    display_name: 'Ada',
  })
  expect(row('SELECT team_id, member_id FROM team_assets')).toEqual({ team_id: 't1', member_id: 'p1' })
  expect(row('SELECT team_id FROM team_briefs')).toEqual({ team_id: 't1' })
  // The condition on sql leaves out indexes, whose names may begin the same way.
  expect(
    rows(`SELECT name FROM sqlite_schema WHERE name LIKE 'standup%' AND sql LIKE 'CREATE TABLE%'`),
  ).toEqual([{ name: 'standup_runs' }, { name: 'standup_transcripts' }])
  expect(preferences()).toEqual({
    app: { font: 'inter', appIcon: 'rose', agentRailWidth: 330 },
    'workspace:default': { theme: 'vhs-dark', jiraAutoSyncIntervalSeconds: 60 },
    'workspace:w2': { theme: 'chaos' },
    'agent-context-notes:w2': 'We ship on Thursdays',
  })
  expect(row('SELECT content, conversation_id FROM agent_messages')).toEqual({
    content: 'What is late?',
    conversation_id: null,
  })
})

// The first record keeps its font and loses only the unknown theme; the second can't be parsed, so
// its font is the default one.
test.each([
  { name: 'one value that is unknown', value: '{"theme":"no-such","font":"system"}', font: 'system' },
  { name: 'text that is no JSON', value: '{"theme":', font: 'inter' },
])('earlier preferences with $name give what they can and are kept', ({ value, font }) => {
  openTestStore(database => {
    writeEarliestFile(database)
    database.prepare('UPDATE user_preferences SET value = ?').run(value)
  })
  expect(preferencesOf('app')).toMatchObject({ font })
  expect(preferencesOf('workspace:default')).toMatchObject({ theme: 'void' })
  // Neither record passes the schema, so migratePreferences leaves the text under its old key,
  // unchanged.
  expect(row(`SELECT value FROM user_preferences WHERE key = 'default'`)).toEqual({ value })
})

/**
 * Reads one record by its key, and throws if there is none. The tests of damaged preferences need
 * it because preferences() would try to parse the broken record that was kept, and fail.
 */
function preferencesOf(key: string): unknown {
  const { value } = getDb().prepare('SELECT value FROM user_preferences WHERE key = ?').get(key) as {
    value: string
  }
  return JSON.parse(value)
}

test('a step that fails is reported once; the next start finishes the work', () => {
  // CREATE TABLE IF NOT EXISTS passes over this table, and the index on its session_id then fails
  // for want of the column.
  const prepare = (database: Db) => database.exec('CREATE TABLE brainstorm_messages (id TEXT)')
  expect(() => openTestStore(prepare)).toThrow('session_id')
  // The steps before the failing one have landed, while the failing one was rolled back whole,
  // with the sessions table it had created already.
  expect(columns('teams')).not.toBe('')
  expect(columns('brainstorm_sessions')).toBe('')
  getDb().exec('DROP TABLE brainstorm_messages')
  // The marker brainstorm_v1 was never written, so this start runs the step again.
  reopenTestStore()
  expect(columns('brainstorm_sessions')).not.toBe('')
})

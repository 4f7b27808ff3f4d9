/*
 * Tests the records of syncing against a store that is opened anew for each test: metadata by
 * scope, runs with their outcomes, and freshness with the workspace status drawn from it. Two
 * helpers write a run and a freshness row for the same default scope, so that a test names just
 * what differs. Many cases turn on time, including timestamps that lie ahead of the clock.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { SyncFreshness, SyncFreshnessState } from '../../../shared/sync/sync'
import { upsertConnectionToDb } from '../connections/connections'
import { getDb } from '../database'
import { openTestStore, reopenTestStore } from '../testing/openTestStore'
import { deleteSyncFreshnessForProvider, upsertSyncFreshness } from './syncFreshness'
import { deleteSyncMetadataByScopePrefix, getSyncMetadata, saveSyncMetadata } from './syncMetadata'
import {
  beginSyncRun,
  finishSyncRun,
  getSyncRun,
  lastSyncEnd,
  lastSyncStatus,
  listRecentSyncRuns,
} from './syncRuns'
import { aggregateWorkspaceFreshness, getWorkspaceSyncStatus } from './workspaceSyncStatus'

/**
 * The connection's key is left out when there is none. A key holding undefined would fail the
 * strict comparison with the run read back from the table, where nulls are dropped.
 */
const run = (startedAt?: string, connectionId?: string) =>
  beginSyncRun({
    ...(connectionId && { connectionId }),
    workspaceId: 'w',
    providerId: 'jira',
    scopeType: 'provider',
    scopeKey: 'jira',
    trigger: 'manual',
    summary: { projectIds: [] },
    startedAt,
  })

/**
 * Calls with the same scope overwrite one row, so a test that needs a second row has to change the
 * provider or the scope.
 */
const mark = (freshness: SyncFreshnessState, changes: Partial<SyncFreshness> = {}) =>
  upsertSyncFreshness({
    workspaceId: 'w',
    providerId: 'jira',
    scopeType: 'provider',
    scopeKey: 'jira',
    freshness,
    ...changes,
  })

/**
 * A negative number gives a time in the future.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

beforeEach(() => void openTestStore())

test('keeps one record for each connection and scope', () => {
  for (const scope of ['jira-comments:1', 'jira-comments:2', 'jira_comments:3', 'jira-project:1'])
    saveSyncMetadata('c', 'jira', scope, { scope })
  saveSyncMetadata('other', 'jira', 'jira-comments:1', {})
  // Replaces the first record of this scope instead of adding one, which is why the deletion below
  // counts 2.
  saveSyncMetadata('c', 'jira', 'jira-comments:1', { newer: true })

  expect(getSyncMetadata('c', 'jira-comments:1')).toEqual({ newer: true })
  expect(getSyncMetadata('c', 'jira-comments:')).toBeUndefined()
  expect(deleteSyncMetadataByScopePrefix('c', 'jira-comments:')).toBe(2)
  // The underscore tells a plain prefix from a LIKE pattern, and this scope differs from the
  // deleted ones in that character.
  expect(getSyncMetadata('c', 'jira_comments:3')).toBeDefined()
  expect(getSyncMetadata('other', 'jira-comments:1')).toBeDefined()
  expect(getSyncMetadata('c', 'jira-project:1')).toEqual({ scope: 'jira-project:1' })
})

test('the last sync is one that went through, with a connection that is still there', () => {
  const connection = { id: 'c', quartzmillWorkspaceId: 'w', providerId: 'jira', displayName: 'Jira' } as const
  upsertConnectionToDb({ ...connection, status: 'connected' })
  // Just the first entry counts: the second failed, the third belongs to a connection that has no
  // row, and the fourth ends in the future. Each of those would otherwise give a later time than
  // 30 minutes ago.
  const ends = [
    ['c', 'partial', 30],
    ['c', 'failed', 20],
    ['replaced', 'success', 10],
    // This one ended while the clock was ahead.
    ['c', 'success', -1_000_000],
  ] as const
  for (const [connectionId, status, minutes] of ends)
    finishSyncRun(run(undefined, connectionId).id, { status, finishedAt: minutesAgo(minutes) })
  const { lastSyncedAt } = getWorkspaceSyncStatus('w')
  expect(Math.round((Date.now() - Date.parse(lastSyncedAt!)) / 60_000)).toBe(30)
})

test('a run from before a clock was set back hides none that came after', () => {
  // This run starts 90 minutes ahead, so by start time alone it would sort first and the answer
  // would be "failed".
  finishSyncRun(run(minutesAgo(-90)).id, { status: 'failed' })
  const last = run()
  finishSyncRun(last.id, { status: 'success' })
  expect(lastSyncStatus(last)).toBe('success')
})

test('a run keeps its summary until its outcome brings another', () => {
  const begun = run()
  expect(getSyncRun(begun.id)).toStrictEqual(begun)
  expect(finishSyncRun(begun.id, { status: 'failed', errorMessage: 'No answer' })).toMatchObject({
    status: 'failed',
    errorMessage: 'No answer',
    summary: { projectIds: [] },
  })
  // A second outcome overwrites the first as a whole: giving no error message clears the old one.
  const again = finishSyncRun(begun.id, { status: 'success', summary: { pagesSynced: 2 } })
  expect(again).toMatchObject({ status: 'success', summary: { pagesSynced: 2 } })
  expect(again).not.toHaveProperty('errorMessage')
  expect(finishSyncRun('gone', { status: 'success' })).toBeUndefined()

  run('2024-01-01T00:00:00.000Z')
  // A limit of 0 is raised to 1, so the newest run still comes back.
  expect(listRecentSyncRuns('w', 0).map(({ id }) => id)).toEqual([begun.id])
  expect(listRecentSyncRuns('w')).toHaveLength(2)
})

test('keeps every run, and finds the newest without going through the others', () => {
  const first = run(minutesAgo(900))
  finishSyncRun(first.id, { status: 'partial' })
  // Together with the first run this makes 201, one more than the longest list that can be asked
  // for.
  for (let minutes = 200; minutes > 0; minutes--)
    finishSyncRun(run(minutesAgo(minutes)).id, { status: 'success' })
  expect(getSyncRun(first.id)).toBeDefined()

  const database = getDb()
  // The spy lets the calls through and records their SQL, so the plans checked below are those of
  // the queries that really ran.
  const prepare = vi.spyOn(database, 'prepare')
  lastSyncStatus(first)
  expect(lastSyncEnd(first)).toBeDefined()
  getWorkspaceSyncStatus('w')
  const reads = prepare.mock.calls.map(([sql]) => sql).filter(sql => sql.includes('sync_runs'))
  prepare.mockRestore()
  // Without this check the loop would pass on an empty list and prove nothing.
  expect(reads.length).toBeGreaterThanOrEqual(3)
  for (const sql of reads) {
    // Literals stand in for the parameters, as a statement can't run with them unbound. The plan
    // is explained without running the query.
    const plan = database.prepare(`EXPLAIN QUERY PLAN ${sql.replaceAll(/@\w+|\?/g, "'x'")}`).all()
    const newestFirst = sql.includes('@scopeKey') ? 'sync_runs_scope_idx' : 'sync_runs_workspace_started_idx'
    expect(JSON.stringify(plan)).toContain(newestFirst)
    // SQLite names a temporary B-tree when it has to sort. Without one the index already yields
    // the newest run first, and LIMIT can stop there.
    expect(JSON.stringify(plan)).not.toContain('TEMP B-TREE')
  }
})

describe('the status of a workspace', () => {
  // The cases fix an order of precedence: a warning outranks a running sync, available changes
  // outrank a check, and one unknown provider outranks those that are up to date.
  test.each<[string, SyncFreshnessState[], boolean, SyncFreshnessState]>([
    ['nothing known', [], false, 'unknown'],
    ['a run without a word yet', [], true, 'syncing'],
    ['a warning during a run', ['needs_attention', 'syncing'], true, 'needs_attention'],
    ['changes while another is checked', ['checking', 'changes_available'], false, 'changes_available'],
    ['one provider unknown', ['up_to_date', 'unknown'], false, 'unknown'],
    ['all up to date', ['up_to_date', 'up_to_date'], false, 'up_to_date'],
  ])('%s', (_, states, running, expected) => {
    // The state is set on the returned object and not in the table, where both providers would
    // share one row.
    const providers = states.map(freshness => ({ ...mark('unknown'), freshness }))
    expect(aggregateWorkspaceFreshness(providers, running ? [run()] : [])).toBe(expected)
  })

  test('carries the latest times, and calls a sync stuck after half an hour', () => {
    const written = minutesAgo(29)
    mark('syncing', { updatedAt: written, lastSyncedAt: '2024-02-01', lastCheckedAt: '2024-01-01' })
    // Forty minutes without an update is no problem here, because this provider isn't syncing.
    mark('up_to_date', { providerId: 'gitlab', updatedAt: minutesAgo(40), lastSyncedAt: '2024-01-01' })
    expect(getWorkspaceSyncStatus('w')).toMatchObject({
      freshness: 'syncing',
      lastSyncedAt: '2024-02-01',
      lastCheckedAt: '2024-01-01',
      updatedAt: written,
    })

    // Two minutes older than before, which takes it past the half hour. No sync time is given, so
    // the stored one is cleared, as checked below.
    mark('syncing', { updatedAt: minutesAgo(31) })
    const { freshness, providers } = getWorkspaceSyncStatus('w')
    expect(freshness).toBe('needs_attention')
    // Providers are sorted by id, so "gitlab" comes first and "jira" is at index 1.
    expect(providers[1]?.errorMessage).toMatch(
      /^Sync appears stuck\. Last status update was .+\. Try Sync now/,
    )
    expect(providers[1]).not.toHaveProperty('lastSyncedAt')
    // The verdict is reached on reading: the stored row still says "syncing".
    expect(
      getDb().prepare(`SELECT freshness FROM sync_freshness WHERE provider_id = 'jira'`).pluck().get(),
    ).toBe('syncing')
  })

  test('shows no sync as running that ended with the application', () => {
    const { id } = run()
    const finished = finishSyncRun(run().id, { status: 'success' })
    mark('syncing', { lastSyncedAt: '2024-02-01' })
    mark('needs_attention', { providerId: 'gitlab', errorMessage: 'No answer' })
    // Reopening has to fail the run that was left open and reset "syncing" to "unknown", while the
    // finished run, the warning and the last sync time survive.
    reopenTestStore()

    expect(getSyncRun(id)).toMatchObject({
      status: 'failed',
      errorMessage: expect.stringContaining('closed'),
    })
    expect(getSyncRun(finished!.id)).toEqual(finished)
    expect(getWorkspaceSyncStatus('w').providers).toMatchObject([
      { freshness: 'needs_attention', errorMessage: 'No answer' },
      { freshness: 'unknown', lastSyncedAt: '2024-02-01' },
    ])
  })
})

test("forgets what is known of one provider's freshness", () => {
  const kept = mark('up_to_date', {
    providerId: 'confluence',
    scopeType: 'confluence-space',
    scopeKey: 'PAY',
  })
  // This row keeps the default scope key "jira" although its provider is "confluence". Its removal
  // therefore shows in the number of keys left, not in their names.
  mark('needs_attention', { providerId: 'confluence' })
  mark('up_to_date')
  const left = () => getWorkspaceSyncStatus('w').providers.map(({ scopeKey }) => scopeKey)

  deleteSyncFreshnessForProvider('w', 'confluence', kept.id)
  expect(left()).toEqual(['PAY', 'jira'])
  deleteSyncFreshnessForProvider('w', 'confluence')
  expect(left()).toEqual(['jira'])
})

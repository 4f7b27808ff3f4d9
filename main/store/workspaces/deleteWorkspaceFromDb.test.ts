/*
 * Checks the deletion of a workspace against the real schema and against the functions that write
 * its rows. The first test finds the owned tables by their columns, fills each for two workspaces
 * and deletes one of them. The second repeats writes after the deletion, as work that ends late
 * would do. Both count rows directly, so they don't depend on the store's own readers.
 */
import { expect, test } from 'vitest'
import { storeRiskPass } from '../insights/riskFlags'
import { createStandupRun } from '../standups/standupRuns'
import { saveTranscript } from '../standups/transcripts'
import { upsertAsset } from '../teams/teamAssets'
import { saveTeamBrief } from '../teams/teamBriefs'
import { createTeam } from '../teams/teams'
import { openTestStore } from '../testing/openTestStore'
import { deleteWorkspaceFromDb } from './deleteWorkspaceFromDb'
import { createWorkspaceInDb } from './workspaces'

/** By what a row is known to belong to a workspace, and how such a row is called here. */
const OWNERS: Record<string, string> = {
  quartzmill_workspace_id: '',
  workspace_id: '',
  team_id: '-teams',
  session_id: '-brainstorm_sessions',
  standup_run_id: '-standup_runs',
}

test('a deleted workspace leaves no row behind, and every other workspace as it is', () => {
  const database = openTestStore()
  // The tables come from the schema itself, so a new table with one of the owner columns is tested
  // without being listed here, and fails until the deletion covers it.
  const tables = database
    .prepare(`SELECT name FROM sqlite_schema WHERE type = 'table'`)
    .pluck()
    .all() as string[]
  const columnsOf = (table: string) =>
    database.pragma(`table_info(${table})`) as { name: string; type: string }[]
  // Connections aren't deleted here: they go before, each with what is mirrored under it.
  const owned = tables.filter(
    table => table !== 'connections' && columnsOf(table).some(({ name }) => name in OWNERS),
  )
  // An empty `owned` would make the comparison of counts at the end hold without checking
  // anything.
  expect(owned).toContain('team_assets')
  for (const workspace of ['gone', 'kept']) {
    for (const table of owned) {
      // An `id` gets the workspace and its table's name, which is what the owner columns of other
      // tables point to: the team 'gone-teams' is found by `team_id` 'gone-teams', and leads back
      // to the workspace 'gone'.
      const values = columnsOf(table).map(({ name, type }) => {
        if (name in OWNERS) return workspace + OWNERS[name]
        return type === 'INTEGER' || type === 'REAL' ? 1 : `${workspace}-${name === 'id' ? table : name}`
      })
      database.prepare(`INSERT INTO ${table} VALUES (${values.map(() => '?')})`).run(values)
    }
  }

  const files = deleteWorkspaceFromDb(database, 'gone')
  // Sorted first, because the query promises no order. Just the deleted workspace's paths are
  // named.
  expect(files.sort()).toEqual(['gone-audio_file_path', 'gone-file_path'])
  // Two rows went into each table, so one left means that 'gone' lost its row and 'kept' did not.
  const left = owned.map(table => [table, database.prepare(`SELECT count(*) FROM ${table}`).pluck().get()])
  expect(left).toEqual(owned.map(table => [table, 1]))
})

test('what was still being made for a deleted workspace is not stored any more', () => {
  const database = openTestStore()
  const { id: workspaceId } = createWorkspaceInDb(database, 'Client')
  const team = { name: 'Payments', activityWindowHours: 24, audioEnabled: true, transcriptionEnabled: false }
  const { id: teamId } = createTeam(workspaceId, { ...team, gitlabProjectIds: [] })
  const { id: standupRunId } = createStandupRun({ teamId, attendance: [] }, new Date())
  const now = new Date().toISOString()
  // Each write is stored under the table it fills, so that the same calls can run before and after
  // the deletion.
  const writes = {
    team_briefs: () => saveTeamBrief({ teamId, generatedAt: now, members: [] }),
    team_assets: () => upsertAsset({ teamId, kind: 'avatar', filePath: 'ada.png', mimeType: 'image/png' }),
    standup_transcripts: () => saveTranscript({ standupRunId, kind: 'summary', text: 'Ada is late.' }),
    risk_flags: () =>
      storeRiskPass(workspaceId, now, [{ kind: 'churn_anomaly', title: 'pay.ts', evidence: {} }]),
  }
  const count = (table: string) => database.prepare(`SELECT count(*) FROM ${table}`).pluck().get()
  // Every write has to work while the workspace exists; otherwise the zeros below would prove
  // nothing.
  for (const [table, write] of Object.entries(writes)) {
    write()
    expect([table, count(table)]).toEqual([table, 1])
  }
  deleteWorkspaceFromDb(database, workspaceId)
  for (const [table, write] of Object.entries(writes)) {
    try {
      write()
    } catch {
      // A write fails where somebody waits for its outcome. The others store nothing.
    }
    expect([table, count(table)]).toEqual([table, 0])
  }
})

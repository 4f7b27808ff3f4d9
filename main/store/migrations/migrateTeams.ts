/*
 * Renames the standup tables and their key columns to those of teams, keeping the rows, and then
 * creates what is still absent.
 */
import type { Database } from 'better-sqlite3'
import { tableExists } from '../schema/columns'
import { migrateOnce } from './markers'

/**
 * An index keeps its name when its table is renamed, so the old ones are dropped first; otherwise
 * each would stay on beside its successor from `TEAM_TABLES`.
 */
const RENAMES = {
  standups: `
    DROP INDEX IF EXISTS standups_workspace_idx;
    ALTER TABLE standups RENAME TO teams;`,
  standup_participants: `
    DROP INDEX IF EXISTS standup_participants_standup_idx;
    ALTER TABLE standup_participants RENAME TO team_members;
    ALTER TABLE team_members RENAME COLUMN standup_id TO team_id;`,
  standup_assets: `
    DROP INDEX IF EXISTS standup_assets_standup_idx;
    ALTER TABLE standup_assets RENAME TO team_assets;
    ALTER TABLE team_assets RENAME COLUMN standup_id TO team_id;
    ALTER TABLE team_assets RENAME COLUMN participant_id TO member_id;`,
  standup_briefs: `
    ALTER TABLE standup_briefs RENAME TO team_briefs;
    ALTER TABLE team_briefs RENAME COLUMN standup_id TO team_id;`,
}

const TEAM_TABLES = `
  CREATE TABLE IF NOT EXISTS team_briefs (
    team_id TEXT PRIMARY KEY,
    generated_at TEXT NOT NULL,
    briefs_json TEXT NOT NULL
  );

  CREATE TABLE IF NOT EXISTS standup_runs (
    id TEXT PRIMARY KEY,
    team_id TEXT NOT NULL,
    run_date TEXT NOT NULL,
    started_at TEXT NOT NULL,
    completed_at TEXT,
    attendance_json TEXT NOT NULL DEFAULT '[]',
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS standup_runs_team_idx ON standup_runs (team_id, started_at DESC);

  CREATE INDEX IF NOT EXISTS teams_workspace_idx ON teams (quartzmill_workspace_id);
  CREATE INDEX IF NOT EXISTS team_members_team_idx ON team_members (team_id);
  CREATE INDEX IF NOT EXISTS team_assets_team_idx ON team_assets (team_id);
`

export function migrateTeams(database: Database): void {
  migrateOnce(database, 'teams_v1', () => {
    // A database without `standup_briefs` skips that rename and gets an empty `team_briefs` below.
    for (const [table, rename] of Object.entries(RENAMES))
      if (tableExists(database, table)) database.exec(rename)
  })
  // Runs on each call, outside the marker, and has to follow the renames: if `team_briefs` were
  // created first, `standup_briefs` couldn't take its name, and the indexes need `teams` to exist.
  database.exec(TEAM_TABLES)
}

/*
 * Creates the table of workspaces and the default one, and then takes connections, identity links
 * and preferences over, all within one marked migration.
 */
import type { Database } from 'better-sqlite3'
import { ensureDefaultWorkspaceExists } from '../workspaces/workspaces'
import { migrateOnce } from './markers'
import { migrateConnectionsTable } from './migrateConnectionsTable'
import { migrateIdentityLinks } from './migrateIdentityLinks'
import { migratePreferences } from './migratePreferences'

/**
 * Slugs are compared byte by byte, so `ops` and `Ops` count as two.
 */
const WORKSPACE_TABLE = `
  CREATE TABLE IF NOT EXISTS quartzmill_workspaces (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    slug TEXT NOT NULL,
    icon TEXT,
    sort_order INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE UNIQUE INDEX IF NOT EXISTS quartzmill_workspaces_slug_idx ON quartzmill_workspaces (slug);
`

/** Everything that was there before workspaces becomes part of the default one. */
export function migrateWorkspaces(database: Database): void {
  migrateOnce(
    database,
    'workspaces_v1',
    now => {
      database.exec(WORKSPACE_TABLE)
      // Needs the table from the line above, and comes before the steps below because what they
      // move belongs to this workspace.
      ensureDefaultWorkspaceExists(database, now)
      migrateConnectionsTable(database)
      migrateIdentityLinks(database)
      migratePreferences(database, now)
    },
    migratedAt => ({ migratedAt }),
  )
}

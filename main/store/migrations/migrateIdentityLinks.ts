/*
 * Gives each identity link the workspace of its Jira connection.
 */
import type { Database } from 'better-sqlite3'
import { columnExists, tableExists } from '../schema/columns'

/** A link whose Jira connection is gone stays without a workspace. */
const ADD_WORKSPACE = `
  ALTER TABLE identity_links ADD COLUMN quartzmill_workspace_id TEXT;
  UPDATE identity_links SET quartzmill_workspace_id =
    (SELECT quartzmill_workspace_id FROM connections WHERE connections.id = jira_connection_id);
`

export function migrateIdentityLinks(database: Database): void {
  if (!tableExists(database, 'identity_links')) return
  // The links are filled only when the column is added, so later starts leave them alone;
  // connections must have its workspace column by then.
  if (!columnExists(database, 'identity_links', 'quartzmill_workspace_id')) database.exec(ADD_WORKSPACE)
}

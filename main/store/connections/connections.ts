import type { ConnectionSummary } from '../../../shared/connections/connections'
import { getDb, inTransaction, statement } from '../database'
import { noteDeletedWords } from '../dropDeletedWords'
import { emptyTable } from '../fullText'
import { withoutNulls } from '../withoutNulls'
import { getActiveWorkspaceId } from '../workspaces/activeWorkspace'
import { deleteSecrets } from './connectionSecrets'

const SELECT_CONNECTIONS = `
  SELECT id, quartzmill_workspace_id AS quartzmillWorkspaceId, provider_id AS providerId,
         display_name AS displayName, atlassian_site_id AS atlassianSiteId, base_url AS baseUrl,
         account_email AS accountEmail, status, last_synced_at AS lastSyncedAt, auth_mode AS authMode,
         cloud_connection_id AS cloudConnectionId
  FROM connections`

const LIST_CONNECTIONS = `
  ${SELECT_CONNECTIONS} WHERE @workspaceId IS NULL OR quartzmill_workspace_id = @workspaceId
  ORDER BY updated_at DESC`

/** Most recently updated first; without a workspace, the connections of all. */
export function listConnectionsFromDb(workspaceId?: string | null): ConnectionSummary[] {
  return statement<ConnectionSummary>(LIST_CONNECTIONS)
    .all({ workspaceId: workspaceId ?? null })
    .map(withoutNulls)
}

export function getConnectionFromDb(connectionId: string): ConnectionSummary | undefined {
  const row = statement<ConnectionSummary>(`${SELECT_CONNECTIONS} WHERE id = ?`).get(connectionId)
  return row && withoutNulls(row)
}

export function findConnectionByWorkspaceAndProviderFromDb(
  workspaceId: string,
  providerId: string,
): ConnectionSummary | undefined {
  const row = statement<ConnectionSummary>(
    `${SELECT_CONNECTIONS} WHERE quartzmill_workspace_id = ? AND provider_id = ?`,
  ).get(workspaceId, providerId)
  return row && withoutNulls(row)
}

export function findConnectionForActiveWorkspace(providerId: string): ConnectionSummary | undefined {
  return findConnectionByWorkspaceAndProviderFromDb(getActiveWorkspaceId(), providerId)
}

export function getConnectionQuartzmillWorkspaceIdFromDb(connectionId: string): string | undefined {
  return getConnectionFromDb(connectionId)?.quartzmillWorkspaceId
}

const UPSERT_CONNECTION = `
  INSERT INTO connections (id, quartzmill_workspace_id, provider_id, display_name, atlassian_site_id, base_url,
                           account_email, status, last_synced_at, auth_mode, cloud_connection_id, created_at,
                           updated_at)
  VALUES (@id, @quartzmillWorkspaceId, @providerId, @displayName, @atlassianSiteId, @baseUrl, @accountEmail,
          @status, @lastSyncedAt, @authMode, @cloudConnectionId, @now, @now)
  ON CONFLICT (quartzmill_workspace_id, provider_id) DO UPDATE SET
    id = excluded.id, display_name = excluded.display_name, atlassian_site_id = excluded.atlassian_site_id,
    base_url = excluded.base_url, account_email = excluded.account_email, status = excluded.status,
    last_synced_at = excluded.last_synced_at, auth_mode = excluded.auth_mode,
    cloud_connection_id = excluded.cloud_connection_id, updated_at = excluded.updated_at`

/**
 * A workspace has one connection for each provider, so a second one takes the place of the first, its id included.
 * What is stored under the earlier id stays there: remove that connection first, or keep its id.
 */
export function upsertConnectionToDb(connection: ConnectionSummary): ConnectionSummary {
  statement(UPSERT_CONNECTION).run({
    atlassianSiteId: null,
    baseUrl: null,
    accountEmail: null,
    lastSyncedAt: null,
    cloudConnectionId: null,
    ...connection,
    authMode: connection.authMode ?? 'local',
    now: new Date().toISOString(),
  })
  return connection
}

/**
 * Notes the end of a sync. False when the connection was removed or replaced meanwhile: the sync then leaves no trace,
 * and `removeConnectionFromDb` clears away what it still stored under the old id.
 */
export function setConnectionLastSyncedAt(connectionId: string, lastSyncedAt: string): boolean {
  const stamp = statement('UPDATE connections SET last_synced_at = ? WHERE id = ?')
  return stamp.run(lastSyncedAt, connectionId).changes > 0
}

const MIRRORED_TABLES = [
  'elevenlabs_voices',
  'comments',
  'ticket_status_events',
  'tickets',
  'sprints',
  'confluence_docs',
  'confluence_spaces',
  'statuses',
  'users',
  'projects',
  'gitlab_merge_requests',
  'git_commits',
  'gitlab_users',
  'gitlab_projects',
  // The cursors say how far these rows are complete: under a connection that returns they would hide the rest.
  'sync_metadata',
]

/** The rows of these tables are found through the commit or merge request that they belong to. */
const LINKS = [
  { table: 'commit_changed_paths', column: 'commit_id', owners: 'git_commits' },
  { table: 'mr_ticket_links', column: 'merge_request_id', owners: 'gitlab_merge_requests' },
]

/**
 * Finds links by the beginning of their commit's id, which is its connection's. The commit itself may be gone: what
 * people linked by hand outlasts the commits of a hidden project.
 */
const OF_COMMITS = `commit_id > @connectionId || ':' AND commit_id < @connectionId || ';'`

/**
 * Removes the connection with its secrets and everything that is mirrored under it. Who is who in Jira and GitLab stays
 * known, for when the same sites are connected again.
 */
export function removeConnectionFromDb(connectionId: string): void {
  inTransaction(() => {
    deleteSecrets(connectionId)
    noteDeletedWords()
    for (const { table, column, owners } of LINKS) {
      const condition = `${column} IN (SELECT id FROM ${owners} WHERE connection_id = @connectionId)`
      deleteRows(connectionId, { table, condition, owners })
    }
    deleteRows(connectionId, {
      table: 'commit_ticket_links',
      condition: OF_COMMITS,
      owners: 'gitlab_projects',
    })
    for (const table of MIRRORED_TABLES)
      deleteRows(connectionId, { table, condition: 'connection_id = @connectionId', owners: table })
    statement('DELETE FROM connections WHERE id = ?').run(connectionId)
  })
}

interface RowsOfConnection {
  table: string
  /** Which rows of the table are those of `@connectionId`. */
  condition: string
  /** The table whose "connection_id" tells whether any other connection has rows. */
  owners: string
}

/** SQLite empties a whole table at once, where deleting the rows of one connection can take seconds. */
function deleteRows(connectionId: string, { table, condition, owners }: RowsOfConnection): void {
  const shared = statement(`SELECT 1 FROM ${owners} WHERE connection_id <> ? LIMIT 1`).get(connectionId)
  if (shared) statement(`DELETE FROM ${table} WHERE ${condition}`).run({ connectionId })
  else emptyTable(getDb(), table)
}

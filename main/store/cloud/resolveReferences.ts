/*
 * Replaces the services' own ids in a synced workspace's teams, members, links and preferences
 * with the ids of the rows mirrored here. Each lookup falls back to the value it was given, so
 * unfound ids stay for a later run and resolved ones don't change again. All of it happens in one
 * transaction, with the workspace's own connections as the shared parameters.
 */
import { getDb, inTransaction, statement } from '../database'
import { readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'
import { findCloudWorkspace, isSynced } from './cloudWorkspaces'
import { mirroredId, type OwnConnections, ownConnections } from './mirroredIds'
import { MIRRORED_PREFERENCES } from './setupRecords'

const RESOLVE_TEAMS = `
  UPDATE teams SET
    jira_connection_id = coalesce(@jira, jira_connection_id),
    gitlab_connection_id = coalesce(@gitlab, gitlab_connection_id),
    jira_project_id = ${mirroredId('jiraProject', 'jira_project_id')},
    gitlab_project_ids_json = iif(json_valid(gitlab_project_ids_json),
      (SELECT json_group_array(${mirroredId('gitlabProject', 'value')}) FROM json_each(gitlab_project_ids_json)), '[]')
  WHERE quartzmill_workspace_id = @workspaceId`

const OF_TEAMS = 'team_id IN (SELECT id FROM teams WHERE quartzmill_workspace_id = @workspaceId)'
const MIRRORED_MEMBER = mirroredId('jiraUser', 'jira_user_id')

/**
 * The order matters. The second statement skips a member whose full id would break a uniqueness
 * rule; the third then finds exactly those, because their id still differs from the one it
 * resolves to, and clears it. Run earlier, it would clear members that could have been resolved.
 */
const RESOLVE_MEMBERS = [
  `UPDATE team_members SET gitlab_user_id = ${mirroredId('gitlabUser', 'gitlab_user_id')} WHERE ${OF_TEAMS}`,
  `UPDATE OR IGNORE team_members SET jira_user_id = ${MIRRORED_MEMBER} WHERE ${OF_TEAMS}`,
  // Whoever still has the service's own id was added to the team here, before both were known to be one person.
  `UPDATE team_members SET jira_user_id = NULL WHERE ${OF_TEAMS} AND jira_user_id <> ${MIRRORED_MEMBER}`,
]

const ownConnection = (column: string) => `
  coalesce((SELECT id FROM connections
            WHERE cloud_connection_id = ${column} AND quartzmill_workspace_id = @workspaceId), ${column})`

/**
 * A link whose resolved ids would collide with another's is skipped whole and keeps its old ones.
 */
const RESOLVE_LINKS = `
  UPDATE OR IGNORE identity_links SET
    jira_connection_id = ${ownConnection('jira_connection_id')},
    gitlab_connection_id = ${ownConnection('gitlab_connection_id')},
    jira_user_id = ${mirroredId('jiraUser', 'jira_user_id')},
    gitlab_user_id = ${mirroredId('gitlabUser', 'gitlab_user_id')}
  WHERE quartzmill_workspace_id = @workspaceId`

/**
 * What came from another computer names projects and people as their services do. Setup arrives before they are
 * mirrored, so whatever wasn't found is looked for again: before each setup sync, and after each sync that mirrors.
 */
export function resolveSetupReferences(workspaceId: string): void {
  const workspace = findCloudWorkspace(workspaceId)
  if (!workspace || !isSynced(workspace)) return
  const connections = ownConnections(workspaceId)
  inTransaction(() => {
    for (const resolve of [RESOLVE_TEAMS, ...RESOLVE_MEMBERS, RESOLVE_LINKS])
      statement(resolve).run({ ...connections, workspaceId })
    resolvePreferences(workspaceId, connections)
  })
}

function resolvePreferences(workspaceId: string, connections: OwnConnections): void {
  const key = `workspace:${workspaceId}`
  const stored = readPreferenceRow(getDb(), key)
  const found = Object.entries(MIRRORED_PREFERENCES).flatMap(([name, kind]) => {
    const value = stored?.[name]
    // Preferences that are unset or not text are passed over.
    if (!kind || typeof value !== 'string') return []
    const id = statement<string>(`SELECT ${mirroredId(kind, '@value')}`)
      .pluck()
      .get({ ...connections, value })
    return id === value ? [] : [[name, id]]
  })
  // Writes only when an id changed, and carries the other preferences over from the stored row.
  if (found.length) writePreferenceRow(getDb(), key, { ...stored, ...Object.fromEntries(found) })
}

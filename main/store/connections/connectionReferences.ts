import { getDb, inTransaction, statement } from '../database'
import { readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'

/** The id of a mirrored row begins with that of its connection. */
function moved(value: string): string {
  return `CASE WHEN ${value} = @from OR substr(${value}, 1, length(@from) + 1) = @from || ':'
               THEN @to || substr(${value}, length(@from) + 1) ELSE ${value} END`
}

function moveColumns(columns: string[]): string {
  return columns.map(column => `${column} = ${moved(column)}`).join(', ')
}

const MOVE_TEAMS = `
  UPDATE teams SET
    ${moveColumns(['jira_connection_id', 'jira_project_id', 'gitlab_connection_id'])},
    gitlab_project_ids_json = (SELECT json_group_array(${moved('value')}) FROM json_each(gitlab_project_ids_json))
  WHERE quartzmill_workspace_id = @workspaceId`

const MOVE_MEMBERS = `
  UPDATE team_members SET ${moveColumns(['jira_user_id', 'gitlab_user_id'])}
  WHERE team_id IN (SELECT id FROM teams WHERE quartzmill_workspace_id = @workspaceId)`

/**
 * For a provider that is connected anew: the workspace's teams, their members and its preferences go on with the
 * same people, projects and sprints, which the next sync mirrors under the new connection's id.
 */
export function moveConnectionReferences(workspaceId: string, from: string, to: string): void {
  inTransaction(() => {
    statement(MOVE_TEAMS).run({ workspaceId, from, to })
    statement(MOVE_MEMBERS).run({ workspaceId, from, to })
    const key = `workspace:${workspaceId}`
    const stored = readPreferenceRow(getDb(), key)
    if (!stored) return
    const members = Object.entries(stored).map(([name, value]) => [
      name,
      typeof value === 'string' && (value === from || value.startsWith(`${from}:`))
        ? to + value.slice(from.length)
        : value,
    ])
    writePreferenceRow(getDb(), key, Object.fromEntries(members))
  })
}

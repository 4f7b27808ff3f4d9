/*
 * Rewrites stored ids when one connection takes the place of another. Small builders produce the
 * SQL that swaps the connection at the start of an id, and the resulting statements run one after
 * another with the same three values. Links between people that would collide are removed first,
 * and the workspace's preferences, which are stored as one record, are rewritten last in
 * TypeScript. One transaction holds it all.
 */
import { getDb, inTransaction, statement } from '../database'
import { deleteIdentityLink } from '../gitlab/identityLinks'
import { readPreferenceRow, writePreferenceRow } from '../workspaces/preferenceRows'

/** The id of a mirrored row begins with that of its connection. */
function moved(value: string): string {
  // From `a` to `b`, `a:user:7` becomes `b:user:7` and `a` alone becomes `b`. `ab:user:7` stays,
  // since the colon has to follow at once. Null matches neither test and stays null.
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
 * Describes a person as the link would name them after the move, together with both connections,
 * so that links still under the old id compare equal to those already under the new one.
 */
const samePerson = (column: string) =>
  `json_array(${['jira_connection_id', 'gitlab_connection_id', column].map(moved)})`

const MATCHED_PEOPLE = `
  SELECT id, ${samePerson('jira_user_id')} AS jiraUser, ${samePerson('gitlab_user_id')} AS gitlabUser
  FROM identity_links WHERE quartzmill_workspace_id = @workspaceId
  ORDER BY updated_at DESC, rowid DESC`

const MOVE_MATCHED_PEOPLE = `
  UPDATE OR IGNORE identity_links
  SET ${moveColumns(['jira_connection_id', 'jira_user_id', 'gitlab_connection_id', 'gitlab_user_id'])}
  WHERE quartzmill_workspace_id = @workspaceId`

const MOVE_PROPOSALS = `
  UPDATE agent_proposals SET ${moveColumns(['target_id'])} WHERE quartzmill_workspace_id = @workspaceId`

/**
 * SQLite computes all right-hand sides from the row as it was, so the key is built from the old
 * `target_id` and moved once. Without a target the key would become null, hence the last
 * condition.
 */
const MOVE_FLAGS = `
  UPDATE OR IGNORE risk_flags SET ${moveColumns(['target_id'])}, dedupe_key = kind || ':' || ${moved('target_id')}
  WHERE quartzmill_workspace_id = @workspaceId AND target_id IS NOT NULL`

const OF_BRAINSTORMS = `
  session_id IN (SELECT id FROM brainstorm_sessions WHERE quartzmill_workspace_id = @workspaceId)`

const MOVE_RESOURCES = `
  UPDATE OR IGNORE brainstorm_resources SET ${moveColumns(['resource_id'])} WHERE ${OF_BRAINSTORMS}`

/**
 * The JSON is changed as text. The quote before the id and the colon after it keep a longer id
 * that merely ends in the old one from being touched.
 */
const MOVE_DRAFTS = `
  UPDATE brainstorm_ticket_drafts SET
    ${moveColumns(['jira_ticket_id', 'jira_project_id'])},
    similar_json = replace(similar_json, '"' || @from || ':', '"' || @to || ':')
  WHERE ${OF_BRAINSTORMS}`

/**
 * No workspace is named here: the connection's prefix alone picks the rows.
 */
const moveLinks = (table: string) => `
  UPDATE OR IGNORE ${table} SET ${moveColumns(['ticket_id'])}
  WHERE substr(ticket_id, 1, length(@from) + 1) = @from || ':'`

const MOVES = [
  ...[MOVE_TEAMS, MOVE_MEMBERS, MOVE_MATCHED_PEOPLE, MOVE_PROPOSALS, MOVE_FLAGS, MOVE_RESOURCES, MOVE_DRAFTS],
  ...['commit_ticket_links', 'mr_ticket_links'].map(moveLinks),
]

interface Move {
  workspaceId: string
  from: string
  to: string
}

/** Nobody is matched twice under the new connection: of two links that would do so, the newer one stays. */
function removeOlderMatches(move: Move): void {
  const matched = new Set<string>()
  const links = statement<{ id: string; jiraUser: string; gitlabUser: string }>(MATCHED_PEOPLE).all(move)
  for (const { id, jiraUser, gitlabUser } of links) {
    const people = [`jira ${jiraUser}`, `gitlab ${gitlabUser}`]
    // A link that is deleted doesn't reserve its people. With J1–G1 as the newest, J1–G2 goes, but
    // a still older J3–G2 stays, because G2 is free again.
    if (people.some(person => matched.has(person))) deleteIdentityLink(id)
    else for (const person of people) matched.add(person)
  }
}

/**
 * Moves what names records of a connection to the one that took its place. The workspace's teams, matched people,
 * preferences, decisions about risks, proposals, brainstorms and links of code go on with the same people, projects,
 * tickets and pages, which the next sync mirrors under the new connection's id.
 */
export function moveConnectionReferences(workspaceId: string, from: string, to: string): void {
  inTransaction(() => {
    // Has to come before the moves: `OR IGNORE` passes over a row that would break a unique rule
    // and leaves it under the old connection.
    removeOlderMatches({ workspaceId, from, to })
    for (const move of MOVES) statement(move).run({ workspaceId, from, to })
    const key = `workspace:${workspaceId}`
    const stored = readPreferenceRow(getDb(), key)
    if (!stored) return
    // Only strings directly in the record are moved; numbers, lists and objects are written back
    // as they were.
    const members = Object.entries(stored).map(([name, value]) => [
      name,
      typeof value === 'string' && (value === from || value.startsWith(`${from}:`))
        ? to + value.slice(from.length)
        : value,
    ])
    writePreferenceRow(getDb(), key, Object.fromEntries(members))
  })
}

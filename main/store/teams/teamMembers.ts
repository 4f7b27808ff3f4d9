/*
 * Reads and writes the members of a team, either as a whole list or one by one. A whole list goes
 * through one transaction: each entry is matched to an id, its Jira user is taken from any other
 * member, its row is written, and at the end the rows that weren't given are deleted. The SQL is
 * built from one map of fields to columns, so reads and writes cover the same fields.
 */
import { randomUUID } from 'node:crypto'
import type { TeamMember, TeamMemberInput, TeamMemberPatch } from '../../../shared/teams/teams'
import { inTransaction, statement } from '../database'
import { columnValues, updateColumns } from '../updateColumns'
import { withoutNulls } from '../withoutNulls'

const MEMBER_COLUMNS: Record<keyof TeamMemberPatch, string> = {
  jiraUserId: 'jira_user_id',
  gitlabUserId: 'gitlab_user_id',
  displayName: 'display_name',
  pronunciation: 'pronunciation',
  voiceId: 'voice_id',
  avatarAssetId: 'avatar_asset_id',
  sortOrder: 'sort_order',
}

const SELECT_MEMBERS = `
  SELECT id, team_id AS teamId, created_at AS createdAt, updated_at AS updatedAt,
         ${Object.entries(MEMBER_COLUMNS).map(([name, column]) => `${column} AS ${name}`)}
  FROM team_members`

export function listTeamMembers(teamId: string): TeamMember[] {
  return statement<TeamMember>(`${SELECT_MEMBERS} WHERE team_id = ? ORDER BY sort_order, display_name`)
    .all(teamId)
    .map(withoutNulls)
}

/**
 * Neither created_at nor team_id is updated: a known member keeps its first time, and
 * resolveMemberId never hands out an id that another team owns.
 */
const UPSERT_MEMBER = `
  INSERT INTO team_members (id, team_id, created_at, updated_at, ${Object.values(MEMBER_COLUMNS)})
  VALUES (@id, @teamId, @now, @now, ${Object.keys(MEMBER_COLUMNS).map(name => `@${name}`)})
  ON CONFLICT (id) DO UPDATE SET
    updated_at = excluded.updated_at,
    ${Object.values(MEMBER_COLUMNS).map(column => `${column} = excluded.${column}`)}`

/** Members may swap their Jira users, and a team has one member for each. */
const RELEASE_JIRA_USER = `
  UPDATE team_members SET jira_user_id = NULL
  WHERE team_id = @teamId AND jira_user_id = @jiraUserId AND id <> @id`

/**
 * The ids travel as one JSON array, so the statement stays the same for any number of them. An
 * empty array deletes all members of the team.
 */
const DELETE_OTHERS = `
  DELETE FROM team_members WHERE team_id = ? AND id NOT IN (SELECT value FROM json_each(?))`

/** Makes the given list the team's members. */
export function setTeamMembers(teamId: string, members: readonly TeamMemberInput[]): TeamMember[] {
  inTransaction(() => {
    const now = new Date().toISOString()
    const givenIds = new Set(members.map(({ id }) => id))
    const kept = members.map(member => {
      const id = resolveMemberId(teamId, member, givenIds)
      const row = { ...columnValues<TeamMemberPatch>(MEMBER_COLUMNS, member), id, teamId, now }
      // Has to come before the upsert, which would otherwise break the unique pair of team and
      // Jira user. When a takes bob from b, b is set to NULL first and gets its own new user on
      // its turn.
      statement(RELEASE_JIRA_USER).run(row)
      statement(UPSERT_MEMBER).run(row)
      return id
    })
    statement(DELETE_OTHERS).run(teamId, JSON.stringify(kept))
    statement('UPDATE teams SET updated_at = ? WHERE id = ? AND deleted_at IS NULL').run(now, teamId)
  })
  return listTeamMembers(teamId)
}

/**
 * A member is known again by its id, else by its Jira user, so that it keeps its picture and its spoken name. Another
 * team's member is never taken over.
 */
function resolveMemberId(
  teamId: string,
  { id, jiraUserId }: TeamMemberInput,
  givenIds: ReadonlySet<string | undefined>,
): string {
  // An absent id is bound as NULL, which equals nothing in SQL, so there is no owner then.
  const owner = statement<string>('SELECT team_id FROM team_members WHERE id = ?')
    .pluck()
    .get(id ?? null)
  if (id && owner === teamId) return id
  const known = statement<string>('SELECT id FROM team_members WHERE team_id = ? AND jira_user_id = ?')
    .pluck()
    .get(teamId, jiraUserId ?? null)
  // A member whose id is in the list is left to that entry. Otherwise two entries would end in one
  // row, the later over the earlier.
  if (known && !givenIds.has(known)) return known
  // An id that nobody owns is adopted as it is; one of another team is replaced by a new one.
  return id && !owner ? id : randomUUID()
}

/** Fails when another member of the team has the Jira user. */
export function updateTeamMember(memberId: string, patch: TeamMemberPatch): TeamMember {
  updateColumns('team_members', MEMBER_COLUMNS, memberId, patch)
  const row = statement<TeamMember>(`${SELECT_MEMBERS} WHERE id = ?`).get(memberId)
  if (!row) throw new Error('Team member not found.')
  return withoutNulls(row)
}

/**
 * The row is really deleted, unlike a team's. An unknown id changes nothing.
 */
export function removeTeamMember(memberId: string): void {
  statement('DELETE FROM team_members WHERE id = ?').run(memberId)
}

import type { z } from 'zod'
import type { teamMemberData } from '../../../shared/cloud/cloudSetupChanges'
import { statement } from '../database'
import { removeTeamMember } from '../teams/teamMembers'
import { settleSetupOperations } from './setupOperations'
import { listMemberRecords } from './setupRecords'
import { findSetupRevision, type SetupEntity, writeSetupRevision } from './setupRevisions'

const UPSERT_MEMBER = `
  INSERT INTO team_members (id, team_id, jira_user_id, gitlab_user_id, display_name, pronunciation, voice_id,
                            sort_order, created_at, updated_at)
  VALUES (@id, @teamId, @jiraUserRef, @gitlabUserRef, @displayName, @pronunciation, @voiceId, @sortOrder, @now, @now)
  ON CONFLICT (id) DO UPDATE SET
    jira_user_id = excluded.jira_user_id, gitlab_user_id = excluded.gitlab_user_id,
    display_name = excluded.display_name, pronunciation = excluded.pronunciation, voice_id = excluded.voice_id,
    sort_order = excluded.sort_order, updated_at = excluded.updated_at`

/** Without data, the member is removed. False when the workspace doesn't have the team. */
export function storeTeamMember(
  workspaceId: string,
  entity: SetupEntity & { parentId: string },
  data: z.output<typeof teamMemberData> | null,
): boolean {
  const { entityId: id, parentId: teamId } = entity
  const team = statement('SELECT 1 FROM teams WHERE id = ? AND quartzmill_workspace_id = ?')
  if (!team.get(teamId, workspaceId)) return false
  const ownTeam = statement<string>('SELECT team_id FROM team_members WHERE id = ?').pluck().get(id)
  if (ownTeam !== undefined && ownTeam !== teamId) return false
  if (!data) {
    removeTeamMember(id)
    return true
  }
  if (data.jiraUserRef) makeRoom(entity, data.jiraUserRef, ownTeam === undefined)
  statement(UPSERT_MEMBER).run({ ...data, id, teamId, now: new Date().toISOString() })
  return true
}

/**
 * A team has one member for each Jira user. Somebody who was added here as well, and never sent, becomes the one that
 * came, picture and spoken name included. Anybody else loses the Jira user to it.
 */
function makeRoom(entity: SetupEntity & { parentId: string }, jiraUserRef: string, isNew: boolean): void {
  const holder = listMemberRecords(entity.parentId).find(
    ({ id, data }) => id !== entity.entityId && data.jiraUserRef === jiraUserRef,
  )
  if (!holder) return
  const earlier = { ...entity, entityId: holder.id }
  const known = findSetupRevision(earlier)
  if (isNew && !known) {
    statement('UPDATE team_members SET id = ? WHERE id = ?').run(entity.entityId, holder.id)
    statement('UPDATE team_assets SET member_id = ? WHERE member_id = ?').run(entity.entityId, holder.id)
    settleSetupOperations(earlier)
    return
  }
  statement('UPDATE team_members SET jira_user_id = NULL WHERE id = ?').run(holder.id)
  // What the cloud has of the member counts as unknown. Otherwise the member would seem to have been edited here, and
  // refuse what the cloud says of it next.
  if (known) writeSetupRevision(earlier, known.revision, null, known.deletedAt !== null)
}

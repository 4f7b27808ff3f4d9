import type { z } from 'zod'
import type { teamData } from '../../../shared/cloud/cloudSetupChanges'
import { statement } from '../database'
import { deleteTeam } from '../teams/teams'

/** Finds no owner for a team that an earlier version left behind when its workspace was deleted. */
const OWNER = `
  SELECT quartzmill_workspace_id FROM teams
  WHERE id = ? AND quartzmill_workspace_id IN (SELECT id FROM quartzmill_workspaces)`

/**
 * A team that is here already keeps this computer's connections to its services, and its settings for transcription.
 */
const UPSERT_TEAM = `
  INSERT INTO teams (id, quartzmill_workspace_id, name, jira_connection_id, jira_project_id, gitlab_connection_id,
                     gitlab_project_ids_json, activity_window_hours, audio_enabled, default_voice_id, default_model_id,
                     created_at, updated_at)
  VALUES (@id, @workspaceId, @name, @jiraConnectionRef, @jiraProjectRef, @gitlabConnectionRef, @gitlabProjectIds,
          @activityWindowHours, @audioEnabled, @defaultVoiceId, @defaultModelId, @now, @now)
  ON CONFLICT (id) DO UPDATE SET
    quartzmill_workspace_id = excluded.quartzmill_workspace_id, name = excluded.name,
    jira_connection_id = coalesce(jira_connection_id, excluded.jira_connection_id),
    jira_project_id = excluded.jira_project_id,
    gitlab_connection_id = coalesce(gitlab_connection_id, excluded.gitlab_connection_id),
    gitlab_project_ids_json = excluded.gitlab_project_ids_json,
    activity_window_hours = excluded.activity_window_hours, audio_enabled = excluded.audio_enabled,
    default_voice_id = excluded.default_voice_id, default_model_id = excluded.default_model_id,
    updated_at = excluded.updated_at, deleted_at = NULL`

/** Without data, the team is deleted. False when another workspace has it here, which keeps it. */
export function storeTeam(workspaceId: string, id: string, data: z.output<typeof teamData> | null): boolean {
  const owner = statement(OWNER).pluck().get(id)
  if (owner !== undefined && owner !== workspaceId) return false
  if (!data) {
    deleteTeam(id)
    return true
  }
  const { gitlabProjectRefs, audioEnabled, ...values } = data
  statement(UPSERT_TEAM).run({
    ...values,
    id,
    workspaceId,
    gitlabProjectIds: JSON.stringify(gitlabProjectRefs),
    audioEnabled: audioEnabled ? 1 : 0,
    now: new Date().toISOString(),
  })
  return true
}

/*
 * Keeps the teams of a workspace and sees to it that a Jira space has at most one live team there.
 * Reads start from a query that leaves deleted teams out, and rowToTeam turns the columns into a
 * Team. Creating and updating first check the space, then write, then read the team again through
 * requireTeam, so the caller gets what is stored. Deleting just sets a time, after which the
 * functions here no longer find the team.
 */
import { randomUUID } from 'node:crypto'
import { defaultElevenLabsTextToSpeechModelId } from '../../../shared/standups/speech'
import type { Team, TeamCreateInput, TeamDetail, TeamPatch } from '../../../shared/teams/teams'
import { statement } from '../database'
import { readTexts } from '../readList'
import { columnValues, updateColumns } from '../updateColumns'
import { withoutNulls } from '../withoutNulls'
import { listAssets } from './teamAssets'
import { listTeamMembers } from './teamMembers'

/**
 * SELECT, INSERT and updates all take their columns from here. The Record type makes the compiler
 * ask for a column as soon as TeamPatch gains a field.
 */
const TEAM_COLUMNS: Record<keyof TeamPatch, string> = {
  name: 'name',
  jiraConnectionId: 'jira_connection_id',
  jiraProjectId: 'jira_project_id',
  gitlabConnectionId: 'gitlab_connection_id',
  gitlabProjectIds: 'gitlab_project_ids_json',
  activityWindowHours: 'activity_window_hours',
  audioEnabled: 'audio_enabled',
  defaultVoiceId: 'default_voice_id',
  defaultModelId: 'default_model_id',
  transcriptionEnabled: 'transcription_enabled',
  transcriptionProvider: 'transcription_provider',
  transcriptionModel: 'transcription_model',
}

/**
 * Ends inside its WHERE clause, so that callers add their conditions with AND.
 */
const LIVE_TEAMS = `
  SELECT id, quartzmill_workspace_id AS quartzmillWorkspaceId, created_at AS createdAt, updated_at AS updatedAt,
         ${Object.entries(TEAM_COLUMNS).map(([name, column]) => `${column} AS ${name}`)}
  FROM teams WHERE deleted_at IS NULL`

/** Most recently updated first. */
export function listTeams(workspaceId: string): Team[] {
  return statement<TeamRow>(`${LIVE_TEAMS} AND quartzmill_workspace_id = ? ORDER BY updated_at DESC`)
    .all(workspaceId)
    .map(rowToTeam)
}

export function getTeam(teamId: string): Team | undefined {
  const row = statement<TeamRow>(`${LIVE_TEAMS} AND id = ?`).get(teamId)
  return row && rowToTeam(row)
}

/**
 * The team is required first, so a deleted one throws before its members and assets, which are
 * still stored, are read.
 */
export function getTeamDetail(teamId: string): TeamDetail {
  return { team: requireTeam(teamId), members: listTeamMembers(teamId), assets: listAssets(teamId) }
}

const TEAMS_OF_SPACE = `
  ${LIVE_TEAMS} AND quartzmill_workspace_id = ? AND jira_project_id = ? ORDER BY updated_at DESC`

export function getTeamForSpace(workspaceId: string, jiraProjectId: string): Team | undefined {
  const row = statement<TeamRow>(TEAMS_OF_SPACE).get(workspaceId, jiraProjectId)
  return row && rowToTeam(row)
}

/** The GitLab projects that the live teams of any workspace work in, each once. */
export function listTeamGitLabProjectIds(gitlabConnectionId: string): string[] {
  const teams = statement<TeamRow>(`${LIVE_TEAMS} AND gitlab_connection_id = ?`).all(gitlabConnectionId)
  // The ids are a JSON list within each row, so duplicates are removed here and not in SQL: ['2']
  // and ['2', '3'] give 2 and 3.
  return [...new Set(teams.flatMap(row => rowToTeam(row).gitlabProjectIds))]
}

const INSERT_TEAM = `
  INSERT INTO teams (id, quartzmill_workspace_id, created_at, updated_at, ${Object.values(TEAM_COLUMNS)})
  VALUES (@id, @workspaceId, @now, @now, ${Object.keys(TEAM_COLUMNS).map(name => `@${name}`)})`

export function createTeam(workspaceId: string, input: TeamCreateInput): Team {
  assertSpaceAvailable(workspaceId, input.jiraProjectId)
  const id = randomUUID()
  // A null model gets the default as well as an absent one. A later patch may still clear it.
  const team = { ...input, defaultModelId: input.defaultModelId ?? defaultElevenLabsTextToSpeechModelId }
  statement(INSERT_TEAM).run({
    ...columnValues<TeamPatch>(TEAM_COLUMNS, team),
    id,
    workspaceId,
    now: new Date().toISOString(),
  })
  return requireTeam(id)
}

export function updateTeam(teamId: string, patch: TeamPatch): Team {
  const team = requireTeam(teamId)
  // A patch that repeats the team's own space skips the check, which would find this very team.
  // One that doesn't name a space gets as far as the check, but passes there because undefined
  // asks for nothing.
  if (patch.jiraProjectId !== team.jiraProjectId)
    assertSpaceAvailable(team.quartzmillWorkspaceId, patch.jiraProjectId)
  updateColumns('teams', TEAM_COLUMNS, teamId, patch)
  return requireTeam(teamId)
}

/** Members, assets, briefs and standup runs stay: the cloud account may bring the team back. */
export function deleteTeam(teamId: string): void {
  // The condition on deleted_at lets a second call change nothing, so the time of the first
  // deletion stays.
  const now = new Date().toISOString()
  statement(
    'UPDATE teams SET deleted_at = @now, updated_at = @now WHERE id = @teamId AND deleted_at IS NULL',
  ).run({ now, teamId })
}

function requireTeam(teamId: string): Team {
  const team = getTeam(teamId)
  if (!team) throw new Error('Team not found.')
  return team
}

/**
 * Without a space there is nothing to hold, so a workspace may have many teams with none.
 */
function assertSpaceAvailable(workspaceId: string, jiraProjectId?: string | null): void {
  if (jiraProjectId && getTeamForSpace(workspaceId, jiraProjectId))
    throw new Error('A team already exists for this Jira space.')
}

/**
 * A row as SQLite returns it: the project ids are JSON text and the two switches are the numbers 0
 * and 1.
 */
type TeamRow = Omit<Team, 'gitlabProjectIds' | 'audioEnabled' | 'transcriptionEnabled'> & {
  gitlabProjectIds: string
  audioEnabled: number
  transcriptionEnabled: number
}

function rowToTeam(row: TeamRow): Team {
  // The converted fields must follow the spread, or the raw text and numbers would replace them.
  return {
    ...withoutNulls(row),
    gitlabProjectIds: readTexts(row.gitlabProjectIds),
    audioEnabled: row.audioEnabled === 1,
    transcriptionEnabled: row.transcriptionEnabled === 1,
  }
}

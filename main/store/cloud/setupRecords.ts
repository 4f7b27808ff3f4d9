/*
 * Reads a workspace's teams, team members, identity links and preferences from SQLite and gives
 * them the shape in which they travel to the cloud. Each list function runs one ordered query,
 * then maps its rows: ids of mirrored things go through providerIdOf, and connections are named by
 * their cloud id. What can't be expressed that way is left out or leaves a record without data, so
 * callers have to tell a bare id from a full record. Nothing is written here.
 */
import type { z } from 'zod'
import type {
  identityData,
  preferenceData,
  teamData,
  teamMemberData,
} from '../../../shared/cloud/cloudSetupChanges'
import { getDb, statement } from '../database'
import { readTexts } from '../readList'
import { readPreferenceRow } from '../workspaces/preferenceRows'
import { type MirroredKind, providerIdOf } from './mirroredIds'

/** A local record as it travels. Without data it can't travel now, although it is here. */
export interface SetupRecord<Data extends z.ZodType> {
  id: string
  data?: z.output<Data>
}

/**
 * SQL for the id by which other computers know a connection: none for one with a token of its own, which means nothing
 * elsewhere. An id that no connection here has travels as it is.
 */
const cloudConnectionId = (connection: string, column: string) =>
  `iif(${connection}.id IS NULL, ${column}, ${connection}.cloud_connection_id)`

const SELECT_TEAMS = `
  SELECT teams.id, deleted_at IS NOT NULL AS isDeleted, name,
         ${cloudConnectionId('jira', 'jira_connection_id')} AS jiraConnectionRef, jira_project_id AS jiraProjectId,
         ${cloudConnectionId('gitlab', 'gitlab_connection_id')} AS gitlabConnectionRef,
         gitlab_project_ids_json AS gitlabProjectIds, activity_window_hours AS activityWindowHours,
         audio_enabled AS audioEnabled, default_voice_id AS defaultVoiceId, default_model_id AS defaultModelId
  FROM teams
  LEFT JOIN connections jira ON jira.id = jira_connection_id
  LEFT JOIN connections gitlab ON gitlab.id = gitlab_connection_id
  WHERE teams.quartzmill_workspace_id = @workspaceId AND teams.id = coalesce(@id, teams.id)
  ORDER BY teams.created_at, teams.id`

type TeamData = z.output<typeof teamData>
/**
 * SQLite has no booleans or arrays, so audioEnabled arrives as 0 or 1 and the GitLab projects as
 * JSON text; listTeamRecords turns both into what TeamData expects.
 */
type TeamRow = Omit<TeamData, 'jiraProjectRef' | 'gitlabProjectRefs' | 'audioEnabled'> & {
  id: string
  isDeleted: number
  jiraProjectId: string | null
  gitlabProjectIds: string
  audioEnabled: number
}

/** The workspace's teams. Deleted ones are among them, without data. */
export function listTeamRecords(workspaceId: string, id?: string): SetupRecord<typeof teamData>[] {
  // Spreading false adds nothing, so a deleted team comes out as its id alone. GitLab projects
  // without a provider id are dropped from the list: three stored ids, one of them unknown, travel
  // as two refs.
  return statement<TeamRow>(SELECT_TEAMS)
    .all({ workspaceId, id: id ?? null })
    .map(({ id, isDeleted, jiraProjectId, gitlabProjectIds, audioEnabled, ...row }) => ({
      id,
      ...(!isDeleted && {
        data: {
          ...row,
          jiraProjectRef: providerIdOf('jiraProject', jiraProjectId),
          gitlabProjectRefs: readTexts(gitlabProjectIds).flatMap(
            project => providerIdOf('gitlabProject', project) ?? [],
          ),
          audioEnabled: audioEnabled !== 0,
        },
      }),
    }))
}

const SELECT_MEMBERS = `
  SELECT id, team_id AS teamId, jira_user_id AS jiraUserId, gitlab_user_id AS gitlabUserId,
         display_name AS displayName, pronunciation, voice_id AS voiceId, sort_order AS sortOrder
  FROM team_members WHERE team_id = ? ORDER BY sort_order, created_at, id`

type MemberData = z.output<typeof teamMemberData>
type MemberRow = Omit<MemberData, 'jiraUserRef' | 'gitlabUserRef'> & {
  id: string
  jiraUserId: string | null
  gitlabUserId: string | null
}

/**
 * Data is required here, unlike in the other lists: a member whose Jira or GitLab user can't be
 * resolved still travels, with name, voice and place in the order.
 */
export function listMemberRecords(teamId: string): Required<SetupRecord<typeof teamMemberData>>[] {
  return statement<MemberRow>(SELECT_MEMBERS)
    .all(teamId)
    .map(({ id, jiraUserId, gitlabUserId, ...row }) => ({
      id,
      data: {
        ...row,
        jiraUserRef: providerIdOf('jiraUser', jiraUserId),
        gitlabUserRef: providerIdOf('gitlabUser', gitlabUserId),
      },
    }))
}

/**
 * Connections are read straight from the join, without the fallback that teams have, so a missing
 * connection and one without a cloud id both give null. Confidence is stored as text; nullif comes
 * before the cast because an empty text would otherwise become 0 instead of null.
 */
const SELECT_LINKS = `
  SELECT identity_links.id, jira.cloud_connection_id AS jiraConnectionRef, jira_user_id AS jiraUserId,
         gitlab.cloud_connection_id AS gitlabConnectionRef,
         gitlab_user_id AS gitlabUserId, link_source AS linkSource,
         CAST(nullif(confidence, '') AS REAL) AS confidence
  FROM identity_links
  LEFT JOIN connections jira ON jira.id = jira_connection_id
  LEFT JOIN connections gitlab ON gitlab.id = gitlab_connection_id
  WHERE identity_links.quartzmill_workspace_id = @workspaceId AND identity_links.id = coalesce(@id, identity_links.id)
  ORDER BY identity_links.created_at, identity_links.id`

interface LinkRow {
  id: string
  jiraConnectionRef: string | null
  jiraUserId: string
  gitlabConnectionRef: string | null
  gitlabUserId: string
  linkSource: string
  confidence: number | null
}

/** A link lacks data while this computer has its connection for itself, or doesn't have it at all. */
export function listLinkRecords(workspaceId: string, id?: string): SetupRecord<typeof identityData>[] {
  return statement<LinkRow>(SELECT_LINKS)
    .all({ workspaceId, id: id ?? null })
    .map(({ id, jiraConnectionRef, jiraUserId, gitlabConnectionRef, gitlabUserId, ...row }) => {
      const jiraUserRef = providerIdOf('jiraUser', jiraUserId)
      const gitlabUserRef = providerIdOf('gitlabUser', gitlabUserId)
      // A link means something elsewhere only with both people and both connections. The bare id
      // still tells the caller that the link exists here.
      if (!jiraConnectionRef || !jiraUserRef || !gitlabConnectionRef || !gitlabUserRef) return { id }
      return { id, data: { jiraConnectionRef, jiraUserRef, gitlabConnectionRef, gitlabUserRef, ...row } }
    })
}

/**
 * readPreferenceRecord doesn't consult this list: it reads whatever key it is given.
 */
export const SYNCED_PREFERENCE_KEYS = [
  'theme',
  'activeJiraSpaceId',
  'activeConfluenceSpaceId',
  'selectedModelId',
  'agentScopeType',
  'agentScopeSprintId',
  'gitlabAutoSyncIntervalSeconds',
  'jiraAutoSyncIntervalSeconds',
  'confluenceAutoSyncIntervalSeconds',
  'myJiraUserId',
  'radarMinBaselineEvents',
  'radarStuckMultiplier',
  'radarChurnMultiplier',
] as const

/** For these preferences, absent, blank and null are the same: nothing was chosen. */
export const NULLABLE_SETUP_PREFERENCE_KEYS: readonly string[] = [
  'activeJiraSpaceId',
  'activeConfluenceSpaceId',
  'selectedModelId',
  'agentScopeSprintId',
  'myJiraUserId',
]

/** The preferences that name something mirrored. */
export const MIRRORED_PREFERENCES: Partial<Record<string, MirroredKind>> = {
  activeJiraSpaceId: 'jiraProject',
  agentScopeSprintId: 'jiraSprint',
  myJiraUserId: 'jiraUser',
}

type PreferenceData = z.output<typeof preferenceData>

/**
 * Undefined means that there is nothing to send, whereas a null value is itself a choice that
 * travels. A missing theme gives undefined, but a missing or blank selectedModelId gives a null
 * value.
 */
export function readPreferenceRecord(workspaceId: string, key: string): PreferenceData | undefined {
  const stored = readPreferenceRow(getDb(), `workspace:${workspaceId}`) ?? {}
  // Only the row's own keys count, so a key such as "toString" doesn't find an inherited member.
  const value = Object.hasOwn(stored, key) ? stored[key] : undefined
  const isNullable = NULLABLE_SETUP_PREFERENCE_KEYS.includes(key)
  if (isNullable && (value === undefined || (typeof value === 'string' && !value.trim())))
    return { value: null }
  const kind = MIRRORED_PREFERENCES[key]
  if (kind && typeof value === 'string') return { value: providerIdOf(kind, value) }
  // Null passes although typeof calls it an object; real objects and arrays don't travel.
  return value === undefined || (value !== null && typeof value === 'object')
    ? undefined
    : { value: value as PreferenceData['value'] }
}

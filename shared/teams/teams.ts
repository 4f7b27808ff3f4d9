/*
 * Defines teams and their members, and the requests that read and change them and give them
 * pictures and speech. The editable fields of each are written once: patches take them in part,
 * while the base schemas add defaults and lead on to the inputs for whole teams and members and to
 * the replies. A change to a field's limits therefore reaches creating, updating and reading
 * together. The requests for pictures and clips reply with assets, and are wrapped in `checked`,
 * unlike those for teams and members.
 */
import { z } from 'zod'
import { characters } from '../characters'
import { holdsAField } from '../holdsAField'
import { noInput } from '../noInput'
import { checked, request } from '../request'
import { transcriptionProviderIdSchema } from '../standups/transcription'
import { truthValue } from '../truthValue'
import { teamAssetDataSchema, teamAssetSchema, teamAudioRenderResultSchema } from './teamAssets'

/**
 * The editable fields as a patch takes them, without defaults: a schema made partial keeps its defaults, and
 * renaming a team would then reset all the rest.
 */
const teamFields = z.object({
  name: z.string().trim().check(characters(1, 120)),
  jiraConnectionId: z.string().nullable().optional(),
  jiraProjectId: z.string().nullable().optional(),
  gitlabConnectionId: z.string().nullable().optional(),
  gitlabProjectIds: z.string().array(),
  activityWindowHours: z.int().min(1).max(336),
  audioEnabled: z.boolean(),
  defaultVoiceId: z.string().nullable().optional(),
  defaultModelId: z.string().nullable().optional(),
  transcriptionEnabled: z.boolean(),
  transcriptionProvider: transcriptionProviderIdSchema.nullable().optional(),
  transcriptionModel: z.string().nullable().optional(),
})

/**
 * Null and absent stay different in the nullable fields: a patch can carry null as a value, while
 * a key left out stays out. A pronunciation may be empty, since its minimum is 0 characters, but a
 * display name of spaces alone is trimmed to nothing and refused.
 */
const memberFields = z.object({
  jiraUserId: z.string().nullable().optional(),
  gitlabUserId: z.string().nullable().optional(),
  displayName: z.string().trim().check(characters(1, 120)),
  /** What the name clip speaks in place of the display name. */
  pronunciation: z.string().trim().check(characters(0, 160)).nullable().optional(),
  voiceId: z.string().nullable().optional(),
  avatarAssetId: z.string().nullable().optional(),
  sortOrder: z.int().min(0),
})

/**
 * Each default wraps the field's own schema, so the limits still hold for values that are given: a
 * missing window becomes 24 hours, while 0 or 337 is refused. The longest window, 336 hours, is 14
 * days. `teamSchema` extends this one, so the defaults also fill gaps in a team that is read.
 */
export const teamBaseSchema = teamFields.extend({
  gitlabProjectIds: teamFields.shape.gitlabProjectIds.default([]),
  activityWindowHours: teamFields.shape.activityWindowHours.default(24),
  audioEnabled: teamFields.shape.audioEnabled.default(true),
  transcriptionEnabled: teamFields.shape.transcriptionEnabled.default(false),
})

export const teamSchema = teamBaseSchema.extend({
  id: z.string(),
  quartzmillWorkspaceId: z.string(),
  createdAt: z.string(),
  updatedAt: z.string(),
  deletedAt: z.string().optional(),
})
export type Team = z.output<typeof teamSchema>

/**
 * A member without a `sortOrder` gets 0 whatever its place in the list. Three members sent without
 * one all get 0, so a caller that wants an order must number them.
 */
export const teamMemberBaseSchema = memberFields.extend({
  sortOrder: memberFields.shape.sortOrder.default(0),
})

export const teamMemberSchema = teamMemberBaseSchema.extend({
  id: z.string(),
  teamId: z.string(),
  createdAt: z.string(),
  updatedAt: z.string(),
})
export type TeamMember = z.output<typeof teamMemberSchema>

export const teamDetailSchema = z.object({
  team: teamSchema,
  members: teamMemberSchema.array(),
  assets: teamAssetSchema.array(),
})
export type TeamDetail = z.output<typeof teamDetailSchema>

export const teamCreateInputSchema = teamBaseSchema
export type TeamCreateInput = z.output<typeof teamCreateInputSchema>

/**
 * A patch such as `{ name: 'Core' }` comes out with that one key, since no default adds others.
 * Unknown keys are stripped before the refinement runs, so a patch of nothing but misspelt keys
 * reaches it as an empty object and is refused.
 */
export const teamUpdateInputSchema = z.object({
  id: z.string(),
  patch: teamFields.partial().refine(holdsAField, 'At least one team field is required.'),
})
export type TeamPatch = z.output<typeof teamUpdateInputSchema>['patch']

export const teamGetInputSchema = z.object({ id: z.string() })
export const teamDeleteInputSchema = z.object({ id: z.string() })

/** The whole member list: whoever is not in it leaves the team. */
export const teamMembersSetInputSchema = z.object({
  teamId: z.string(),
  members: teamMemberBaseSchema.extend({ id: z.string().optional() }).array(),
})
/**
 * Taken from the parsed output, so `sortOrder` is always there, while `id` may be missing, unlike
 * in `TeamMember`.
 */
export type TeamMemberInput = z.output<typeof teamMembersSetInputSchema>['members'][number]

/**
 * The team is not among the member's fields, so a patch cannot carry a move to another team: a
 * `teamId` in it is stripped.
 */
export const teamMemberUpdateInputSchema = z.object({
  id: z.string(),
  patch: memberFields.partial().refine(holdsAField, 'At least one member field is required.'),
})
export type TeamMemberPatch = z.output<typeof teamMemberUpdateInputSchema>['patch']

export const teamMemberRemoveInputSchema = z.object({ id: z.string() })

export const teamAudioRenderInputSchema = z.object({ teamId: z.string() })

/**
 * The words to speak come with the request and are not looked up by this schema. Spaces around
 * them are cut before the limit of 160 characters is checked.
 */
export const teamMemberAudioRenderInputSchema = z.object({
  teamId: z.string(),
  memberId: z.string(),
  sourceText: z.string().trim().check(characters(1, 160)),
  /** Renders anew even when a clip of the same words and voice is stored. */
  force: z.boolean().optional(),
})
export type TeamMemberAudioRenderInput = z.output<typeof teamMemberAudioRenderInputSchema>

export const teamMemberAvatarUploadInputSchema = z.object({
  teamId: z.string(),
  memberId: z.string(),
  mimeType: z.enum(['image/gif', 'image/jpeg', 'image/png', 'image/webp']),
  dataBase64: z.string().min(1),
  fileName: z.string().optional(),
})
export type TeamMemberAvatarUploadInput = z.output<typeof teamMemberAvatarUploadInputSchema>

export const teamAssetGetInputSchema = z.object({ assetId: z.string() })

/**
 * Lets callers of the requests that need just an id pass it as a string: 't1' becomes `{ id: 't1'
 * }`.
 */
const byId = (id: string) => ({ id })

export const teamRequests = {
  teamsList: request('teams:list', 'listTeams', noInput, teamSchema.array()),
  teamGet: request('teams:get', 'getTeam', teamGetInputSchema, teamDetailSchema, byId),
  teamCreate: request('teams:create', 'createTeam', teamCreateInputSchema, teamSchema),
  teamUpdate: request('teams:update', 'updateTeam', teamUpdateInputSchema, teamSchema),
  teamDelete: request(
    'teams:delete',
    'deleteTeam',
    teamDeleteInputSchema,
    z.object({ deleted: truthValue }),
    byId,
  ),
  teamMembersSet: request(
    'teams:members:set',
    'setTeamMembers',
    teamMembersSetInputSchema,
    teamMemberSchema.array(),
  ),
  teamMemberUpdate: request(
    'teams:member:update',
    'updateTeamMember',
    teamMemberUpdateInputSchema,
    teamMemberSchema,
  ),
  teamMemberRemove: request(
    'teams:member:remove',
    'removeTeamMember',
    teamMemberRemoveInputSchema,
    z.object({ removed: truthValue }),
    byId,
  ),
  teamAudioRender: checked(
    request(
      'teams:audio:render',
      'renderTeamAudio',
      teamAudioRenderInputSchema,
      teamAudioRenderResultSchema,
      (teamId: string) => ({ teamId }),
    ),
  ),
  teamMemberAudioRender: checked(
    request(
      'teams:memberAudio:render',
      'renderTeamMemberAudio',
      teamMemberAudioRenderInputSchema,
      teamAssetDataSchema,
    ),
  ),
  teamMemberAvatarUpload: checked(
    request(
      'teams:memberAvatar:upload',
      'uploadTeamMemberAvatar',
      teamMemberAvatarUploadInputSchema,
      teamAssetDataSchema,
    ),
  ),
  teamAssetGet: checked(
    request(
      'teams:asset:get',
      'getTeamAssetData',
      teamAssetGetInputSchema,
      teamAssetDataSchema,
      (assetId: string) => ({ assetId }),
    ),
  ),
}

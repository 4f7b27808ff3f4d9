/*
 * Keeps the edits to a team as a set of changed fields laid over the team as stored. draftOf turns
 * the stored team, or the defaults of a new one, into form values. useTeamDraft merges the changes
 * into them and reports unsaved work while the result differs from what is stored. For saving,
 * savedTeamOf turns the merged draft into the back end's form. The changes are held under a key
 * per team, so edits to two teams don't mix.
 */
import { useCallback, useMemo } from 'react'
import type { ConnectionSummary } from '../../../shared/connections/connections'
import type { Person } from '../../../shared/jira/jiraTickets'
import { defaultElevenLabsTextToSpeechModelId } from '../../../shared/standups/speech'
import type { TranscriptionProviderId } from '../../../shared/standups/transcription'
import type { Team, TeamDetail, TeamMemberInput, TeamPatch } from '../../../shared/teams/teams'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'
import { useIsShown } from '../../foundation/useIsShown'

export interface MemberDraft extends Pick<TeamMemberInput, 'jiraUserId' | 'gitlabUserId' | 'avatarAssetId'> {
  /** Absent until the team was saved with this member. */
  id?: string
  displayName: string
  pronunciation: string
}

export interface TeamDraft {
  name: string
  jiraProjectId: string
  gitlabProjectIds: readonly string[]
  /** The text in the field, which may be no number yet. */
  activityWindowHours: string
  audioEnabled: boolean
  /**
   * An empty text means that no voice is set, and is saved as null.
   */
  defaultVoiceId: string
  defaultModelId: string
  transcriptionEnabled: boolean
  transcriptionProvider?: TranscriptionProviderId
  transcriptionModel: string
  members: readonly MemberDraft[]
}

export interface SavedTeam {
  team: TeamPatch & Pick<Team, 'name'>
  members: TeamMemberInput[]
}

export type ChangeTeam = (change: Partial<TeamDraft>) => void

export const teamDraftKey = (teamId: string) => `team ${teamId}`

/**
 * Stands outside the hook so that useDraft gets the same function on each render.
 */
const keepChanges = (changes: Partial<TeamDraft>) => changes

/** The team as it is edited. Changes are kept until they are saved or discarded, even while another view is shown. */
export function useTeamDraft(detail: TeamDetail | undefined, jiraProjectId: string) {
  // A new team has no id yet, so its draft is kept per project: project 10 gives the key "new team
  // 10".
  const key = detail ? teamDraftKey(detail.team.id) : `new team ${jiraProjectId}`
  // Memoized because describe depends on it: a new object on each render would make a new describe
  // each time.
  const stored = useMemo(() => draftOf(detail, jiraProjectId), [detail, jiraProjectId])
  const describe = useCallback(
    (changes: Partial<TeamDraft>): Unsaved | undefined => {
      // A value typed back to the stored one is no change: with "Core" stored, { name: 'Core' }
      // leaves nothing unsaved.
      if (!differs({ ...stored, ...changes }, stored)) return undefined
      const name = detail ? `changes to the team ${stored.name}` : 'a new team'
      return { name, place: { teamSpaceId: stored.jiraProjectId } }
    },
    [detail, stored],
  )
  const [changes, setChanges] = useDraft<Partial<TeamDraft>>(key, keepChanges, describe)
  const draft = { ...stored, ...changes }
  const isOpen = useIsShown()
  // A picture may be stored after the changes were discarded and the dialog closed. It must not begin new changes.
  const change: ChangeTeam = fields =>
    setChanges(now => (now || isOpen.current ? { ...now, ...fields } : undefined))
  return {
    draft,
    change,
    isChanged: differs(draft, stored),
    forgetChanges: () => setChanges(() => undefined),
  }
}

function differs(draft: TeamDraft, stored: TeamDraft): boolean {
  return comparable(draft) !== comparable(stored)
}

/** Leaves out the members' pictures, which are stored as soon as they are chosen. */
function comparable(draft: TeamDraft): string {
  // A replacer that returns undefined drops the field, also inside the members. Spreading changes
  // over the stored draft keeps the order of its fields, so equal values give equal texts. The
  // order of members counts: swapping two is a change.
  return JSON.stringify(draft, (field, value) => (field === 'avatarAssetId' ? undefined : value))
}

function draftOf(detail: TeamDetail | undefined, jiraProjectId: string): TeamDraft {
  const { team, members = [] } = detail ?? {}
  return {
    name: team?.name ?? '',
    jiraProjectId: team?.jiraProjectId ?? jiraProjectId,
    gitlabProjectIds: team?.gitlabProjectIds ?? [],
    activityWindowHours: String(team?.activityWindowHours ?? 24),
    audioEnabled: team?.audioEnabled ?? true,
    defaultVoiceId: team?.defaultVoiceId ?? '',
    defaultModelId: team?.defaultModelId ?? defaultElevenLabsTextToSpeechModelId,
    transcriptionEnabled: team?.transcriptionEnabled ?? false,
    transcriptionProvider: team?.transcriptionProvider ?? undefined,
    transcriptionModel: team?.transcriptionModel ?? '',
    members: members.map(
      ({ id, jiraUserId, gitlabUserId, displayName, pronunciation, avatarAssetId }): MemberDraft => ({
        id,
        jiraUserId,
        gitlabUserId,
        displayName,
        pronunciation: pronunciation ?? '',
        avatarAssetId,
      }),
    ),
  }
}

export function memberOf({ id, displayName }: Person): MemberDraft {
  return { jiraUserId: id, displayName, pronunciation: '' }
}

/** The draft as the back end takes it: there, an absent field keeps its stored value, and null empties it. */
export function savedTeamOf(
  draft: TeamDraft,
  stored: Team | undefined,
  connections: readonly ConnectionSummary[],
): SavedTeam {
  // Takes out the fields that are converted below or must not be part of the team. The window's
  // hours stay in fields as text, and the later key of the same name replaces them: "24" becomes
  // 24. A member's sortOrder is its place in the list, so the third one gets 2.
  const { members, jiraProjectId, gitlabProjectIds, defaultVoiceId, transcriptionModel, ...fields } = draft
  // Finds the first connected connection of a provider. If there is none, the stored team's
  // connection is sent instead, and for a new team the field is undefined.
  const connectionId = (id: string) =>
    connections.find(({ providerId, status }) => providerId === id && status === 'connected')?.id
  return {
    team: {
      ...fields,
      jiraConnectionId: connectionId('jira') ?? stored?.jiraConnectionId,
      jiraProjectId: jiraProjectId || undefined,
      gitlabConnectionId: connectionId('gitlab') ?? stored?.gitlabConnectionId,
      gitlabProjectIds: [...gitlabProjectIds],
      activityWindowHours: Number(draft.activityWindowHours),
      defaultVoiceId: defaultVoiceId || null,
      transcriptionModel: transcriptionModel || null,
    },
    members: members.map(({ pronunciation, avatarAssetId, ...member }, sortOrder) => ({
      ...member,
      pronunciation: pronunciation || undefined,
      avatarAssetId: avatarAssetId || undefined,
      sortOrder,
    })),
  }
}

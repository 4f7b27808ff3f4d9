import { useState } from 'react'
import type { TeamAsset, TeamAssetData } from '../../../shared/teams/teamAssets'
import type { TeamDetail } from '../../../shared/teams/teams'
import { failureText } from '../../foundation/failureText'
import { useTeamAvatars } from '../useTeamAvatars'
import { type AvatarFile, fileToBase64 } from './avatarFiles'
import type { usePlayer } from './usePlayer'
import type { MemberDraft } from './useTeamDraft'

interface MemberMediaInputs {
  detail?: TeamDetail
  /** The voice that is chosen in the dialog. It may not be saved yet. */
  voiceId: string
  player: ReturnType<typeof usePlayer>
  /** Called without a text to take the last failure away. */
  onFailure: (failure?: string) => void
}

export type MemberMedia = ReturnType<typeof useMemberMedia>

export const SAVE_FIRST = 'Save the team before generating member audio.'
const loadAsset = (id: string) => window.quartzMill.getTeamAssetData(id).catch(() => undefined)

/** The name clips and the pictures of a team's members. They are stored at once, even if the dialog is cancelled. */
export function useMemberMedia({ detail, voiceId, player, onFailure }: MemberMediaInputs) {
  const [made, setMade] = useState<readonly TeamAssetData[]>([])
  const [busyId, setBusyId] = useState<string>()
  const teamId = detail?.team.id
  // The back end makes clips with the saved voice, so another one has to be saved first.
  const isVoiceSaved = (detail?.team.defaultVoiceId ?? '') === voiceId
  const storedAvatars = useTeamAvatars(detail)

  const assets = [...(detail?.assets ?? []), ...made.map(({ asset }) => asset)].sort((a, b) =>
    a.createdAt < b.createdAt ? -1 : 1,
  )
  const madeHere = (id: string) => made.find(({ asset }) => asset.id === id)

  /** The newest clip of the name as it is typed now. It has the chosen voice, or was made in this dialog. */
  const clipOf = (member: MemberDraft): TeamAsset | undefined =>
    assets.findLast(
      ({ id, kind, memberId, sourceText, voiceId: spokenBy }) =>
        kind === 'name_audio' &&
        memberId === member.id &&
        sourceText === nameTextOf(member) &&
        (spokenBy === voiceId || madeHere(id)),
    )

  async function playName(member: MemberDraft) {
    const key = `name ${member.id}`
    if (member.id && player.playing === key) return player.stop()
    if (!voiceId) return onFailure('Choose a team voice before previewing names.')
    if (!nameTextOf(member)) return onFailure('Enter a member name before previewing audio.')
    if (!teamId || !member.id) return onFailure(SAVE_FIRST)
    player.stop()
    onFailure()
    const clip = clipOf(member)
    setBusyId(member.id)
    const data = clip && (madeHere(clip.id) ?? (await loadAsset(clip.id)))
    setBusyId(undefined)
    if (data) void player.play(key, data.dataUrl)
    else onFailure(isVoiceSaved ? 'Generate audio for this pronunciation before previewing it.' : SAVE_FIRST)
  }

  async function generateName(member: MemberDraft) {
    const sourceText = nameTextOf(member)
    if (!voiceId) return onFailure('Choose a team voice before generating names.')
    if (!sourceText) return onFailure('Enter a member name before generating audio.')
    if (!teamId || !member.id || !isVoiceSaved) return onFailure(SAVE_FIRST)
    player.stop()
    onFailure()
    setBusyId(member.id)
    try {
      const force = clipOf(member) !== undefined
      const clip = await window.quartzMill.renderTeamMemberAudio({
        teamId,
        memberId: member.id,
        sourceText,
        force,
      })
      setMade(made => [...made, clip])
    } catch (error) {
      onFailure(failureText(error, 'Unable to generate name audio.'))
    } finally {
      setBusyId(undefined)
    }
  }

  /** Returns the id of the stored picture. */
  async function uploadAvatar(memberId: string, file: AvatarFile): Promise<string> {
    const dataBase64 = await fileToBase64(file)
    const avatar = await window.quartzMill.uploadTeamMemberAvatar({
      teamId: teamId!,
      memberId,
      mimeType: file.type,
      dataBase64,
      fileName: file.name,
    })
    setMade(made => [...made, avatar])
    return avatar.asset.id
  }

  return {
    isVoiceSaved,
    hasNew: made.length > 0,
    canUpload: (member: MemberDraft) => teamId !== undefined && member.id !== undefined,
    hasClip: (member: MemberDraft) => member.id !== undefined && clipOf(member) !== undefined,
    isBusy: ({ id }: MemberDraft) => id !== undefined && id === busyId,
    isPlaying: ({ id }: MemberDraft) => id !== undefined && player.playing === `name ${id}`,
    avatarUrl(member: MemberDraft, jiraAvatarUrl: string | undefined): string | undefined {
      const uploaded = made.findLast(({ asset }) => asset.kind === 'avatar' && asset.memberId === member.id)
      return uploaded?.dataUrl ?? (member.id && storedAvatars.get(member.id)) ?? jiraAvatarUrl
    },
    playName,
    generateName,
    uploadAvatar,
  }
}

function nameTextOf({ pronunciation, displayName }: MemberDraft): string {
  return pronunciation.trim() || displayName.trim()
}

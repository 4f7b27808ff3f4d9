import type { TeamAsset } from '../../../shared/teams/teamAssets'
import type { Team } from '../../../shared/teams/teams'
import { useNewestReply } from '../../foundation/useNewestReply'
import { findAvatarAssets, findCueAssets, findNameAssets } from './findAssets'

/** What a meeting is heard and seen by, as data URLs: spoken cues by their key, names and pictures by member. */
export interface MeetingMedia {
  cues: ReadonlyMap<string, string>
  names: ReadonlyMap<string, string>
  avatars: ReadonlyMap<string, string>
}

const SILENT: MeetingMedia = { cues: new Map(), names: new Map(), avatars: new Map() }

/** Undefined until everything is there that will be; what can't be loaded is left out. */
export function useMeetingMedia({ id, audioEnabled }: Team): MeetingMedia | undefined {
  const loaded = useNewestReply(audioEnabled ? id : undefined, teamId =>
    loadMeetingMedia(teamId).catch(() => SILENT),
  )
  return audioEnabled ? loaded : SILENT
}

async function loadMeetingMedia(teamId: string): Promise<MeetingMedia> {
  const { team, members, assets } = await window.quartzMill.getTeam(teamId)
  const cueKeys = ['standup_begins', 'up_next', 'standup_complete']
  const [cues, names, avatars] = await Promise.all([
    loadEach(cueKeys.map(key => [key, findCueAssets(assets, key, team.defaultVoiceId)])),
    loadEach(members.map(member => [member.id, findNameAssets(assets, member, team.defaultVoiceId)])),
    loadEach(members.map(member => [member.id, findAvatarAssets(assets, member)])),
  ])
  return { cues, names, avatars }
}

async function loadEach(wanted: [key: string, candidates: TeamAsset[]][]): Promise<Map<string, string>> {
  const found = await Promise.all(
    wanted.map(async ([key, candidates]) => [key, await loadFirst(candidates)] as const),
  )
  return new Map(found.filter((entry): entry is [string, string] => entry[1] !== undefined))
}

async function loadFirst(candidates: readonly TeamAsset[]): Promise<string | undefined> {
  for (const { id } of candidates) {
    const data = await window.quartzMill.getTeamAssetData(id).catch(() => undefined)
    if (data) return data.dataUrl
  }
  return undefined
}

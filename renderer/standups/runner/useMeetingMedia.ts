import type { TeamAsset } from '../../../shared/teams/teamAssets'
import type { Team, TeamDetail } from '../../../shared/teams/teams'
import { useNewestReply } from '../../foundation/useNewestReply'
import { findAvatarAssets, findCueAssets, findNameAssets } from './findAssets'

/** By cue or member, as data URLs. */
type Media = ReadonlyMap<string, string>

/** What a meeting says aloud. */
export interface SpokenClips {
  cues: Media
  names: Media
}

const NOTHING: Media = new Map()
const SILENT: SpokenClips = { cues: NOTHING, names: NOTHING }

/**
 * The pictures of a team, and what is spoken by the time the meeting begins. Both are undefined until everything is
 * there that will be; what can't be loaded is left out.
 */
export function useMeetingMedia({ id, audioEnabled }: Team, hasBegun: boolean) {
  const avatars = useNewestReply(audioEnabled ? id : undefined, teamId =>
    window.quartzMill
      .getTeam(teamId)
      .then(loadAvatars)
      .catch(() => NOTHING),
  )
  const clips = useNewestReply(audioEnabled && hasBegun ? id : undefined, teamId =>
    window.quartzMill
      .getTeam(teamId)
      .then(loadClips)
      .catch(() => SILENT),
  )
  return { avatars, clips: audioEnabled ? clips : SILENT }
}

function loadAvatars({ members, assets }: TeamDetail): Promise<Media> {
  return loadEach(members.map(member => [member.id, findAvatarAssets(assets, member)]))
}

async function loadClips({ team, members, assets }: TeamDetail): Promise<SpokenClips> {
  const cueKeys = ['standup_begins', 'up_next', 'standup_complete']
  const [cues, names] = await Promise.all([
    loadEach(cueKeys.map(key => [key, findCueAssets(assets, key, team.defaultVoiceId)])),
    loadEach(members.map(member => [member.id, findNameAssets(assets, member, team.defaultVoiceId)])),
  ])
  return { cues, names }
}

async function loadEach(wanted: [key: string, candidates: TeamAsset[]][]): Promise<Media> {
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

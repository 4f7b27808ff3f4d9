import type { TeamAsset } from '../../../shared/teams/teamAssets'
import type { Team, TeamDetail } from '../../../shared/teams/teams'
import { useNewestReply } from '../../foundation/useNewestReply'
import { findAvatarAssets, findCueAssets, findNameAssets } from './findAssets'

/** Pictures or audio clips as data URLs, by the member's id or the cue's key. */
type Media = ReadonlyMap<string, string>

/** The audio clips that a meeting plays. */
export interface SpokenClips {
  cues: Media
  names: Media
}

const NOTHING: Media = new Map()
const SILENT: SpokenClips = { cues: NOTHING, names: NOTHING }

/**
 * Loads the pictures of a team at once, and its audio clips when the meeting begins, since some may be made until then.
 * Both are undefined while they load. What can't be loaded is left out.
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
  const media = new Map<string, string>()
  await Promise.all(
    wanted.map(async ([key, candidates]) => {
      const dataUrl = await loadFirst(candidates)
      if (dataUrl !== undefined) media.set(key, dataUrl)
    }),
  )
  return media
}

/** Loads the first of these assets that still has its file. */
async function loadFirst(candidates: readonly TeamAsset[]): Promise<string | undefined> {
  for (const { id } of candidates) {
    const data = await window.quartzMill.getTeamAssetData(id).catch(() => undefined)
    if (data) return data.dataUrl
  }
  return undefined
}

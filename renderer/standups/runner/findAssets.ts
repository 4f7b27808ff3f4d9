import type { TeamAsset } from '../../../shared/teams/teamAssets'
import type { TeamMember } from '../../../shared/teams/teams'

/*
 * Each look-up lists what may serve, best first and newest first: files get lost, and then the next one stands in.
 * A team's assets arrive oldest first.
 */

export function findCueAssets(
  assets: readonly TeamAsset[],
  cueKey: string,
  voiceId?: string | null,
): TeamAsset[] {
  const cues = assets.filter(asset => asset.kind === 'cue_audio' && asset.cueKey === cueKey)
  return bestFirst(cues, asset => !voiceId || asset.voiceId === voiceId)
}

export function findNameAssets(
  assets: readonly TeamAsset[],
  { id, pronunciation, displayName }: TeamMember,
  voiceId?: string | null,
): TeamAsset[] {
  const names = assets.filter(({ kind, memberId }) => kind === 'name_audio' && memberId === id)
  const wanted = pronunciation?.trim() || displayName
  return bestFirst(names, asset => asset.sourceText === wanted && (!voiceId || asset.voiceId === voiceId))
}

export function findAvatarAssets(
  assets: readonly TeamAsset[],
  { id, avatarAssetId }: TeamMember,
): TeamAsset[] {
  const isChosen = (asset: TeamAsset) => asset.id === avatarAssetId
  const avatars = assets.filter(
    asset => asset.kind === 'avatar' && (asset.memberId === id || isChosen(asset)),
  )
  return bestFirst(avatars, isChosen)
}

function bestFirst(assets: readonly TeamAsset[], isBest: (asset: TeamAsset) => boolean): TeamAsset[] {
  const newest = assets.toReversed()
  return [...newest.filter(isBest), ...newest.filter(asset => !isBest(asset))]
}

import type { TeamAsset } from '../../../shared/teams/teamAssets'
import type { TeamMember } from '../../../shared/teams/teams'

/*
 * Each of these functions lists all assets that could be used, the best ones first and among them the newest first. If
 * the file of one is lost, the next can be used. The given assets are sorted oldest first.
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

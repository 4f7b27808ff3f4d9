import type { TeamDetail } from '../../shared/teams/teams'
import { useNewestReply } from '../foundation/useNewestReply'
import { findAvatarAssets } from './runner/findAssets'

const NONE: ReadonlyMap<string, string> = new Map()

/** The pictures that were given to a team's members, as data URLs by member. */
export function useTeamAvatars(detail: TeamDetail | undefined): ReadonlyMap<string, string> {
  const chosen = (detail?.members ?? []).flatMap(member => {
    const asset = findAvatarAssets(detail!.assets, member)[0]
    return asset ? [[member.id, asset.id] as const] : []
  })
  const loaded = useNewestReply(
    chosen.length > 0 ? chosen.join(' ') : undefined,
    () =>
      Promise.all(
        chosen.map(async ([memberId, assetId]) => {
          const data = await window.quartzMill.getTeamAssetData(assetId).catch(() => undefined)
          return data ? [[memberId, data.dataUrl] as const] : []
        }),
      ).then(found => new Map(found.flat())),
    { keepLast: true },
  )
  return loaded ?? NONE
}

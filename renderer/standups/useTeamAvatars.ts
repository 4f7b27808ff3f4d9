import { useMemo } from 'react'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { TeamDetail } from '../../shared/teams/teams'
import { useNewestReply } from '../foundation/useNewestReply'
import { findAvatarAssets } from './runner/findAssets'
import { listMemberCandidates } from './team/listMemberCandidates'

const NO_TICKETS: readonly Ticket[] = []

/**
 * The pictures of the team that was shown last, so that whoever comes back to it sees them at once. The key consists of
 * the assets' ids, and an asset never changes.
 */
let shownLast = { key: '', pictures: new Map<string, string>() }

/**
 * The members' pictures, by member id: the uploaded ones as data URLs, and for the other members those that they have
 * in Jira, as far as they work on these tickets.
 */
export function useTeamAvatars(
  detail: TeamDetail | undefined,
  tickets = NO_TICKETS,
): ReadonlyMap<string, string> {
  const uploaded = (detail?.members ?? []).flatMap(member => {
    const asset = findAvatarAssets(detail!.assets, member)[0]
    return asset ? [[member.id, asset.id] as const] : []
  })
  const key = uploaded.join(' ')
  const known = shownLast.key === key ? shownLast.pictures : undefined

  async function read() {
    const found = await Promise.all(
      uploaded.map(async ([memberId, assetId]) => {
        const data = await window.quartzMill.getTeamAssetData(assetId).catch(() => undefined)
        return data ? [[memberId, data.dataUrl] as const] : []
      }),
    )
    const pictures = new Map(found.flat())
    if (pictures.size === uploaded.length) shownLast = { key, pictures }
    return pictures
  }
  const answer = useNewestReply(key || undefined, async () => known ?? read(), { keepLast: true })
  const loaded = known ?? answer
  const isLoading = uploaded.length > 0 && !loaded

  return useMemo(() => {
    const jiraUrls = new Map(listMemberCandidates(tickets).map(({ id, avatarUrl }) => [id, avatarUrl]))
    const members = isLoading ? [] : (detail?.members ?? [])
    return new Map(
      members.flatMap(({ id, jiraUserId }) => {
        const url = loaded?.get(id) ?? (jiraUserId && jiraUrls.get(jiraUserId))
        return url ? [[id, url] as const] : []
      }),
    )
  }, [detail, tickets, loaded, isLoading])
}

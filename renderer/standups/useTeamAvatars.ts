import { useMemo } from 'react'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { TeamDetail } from '../../shared/teams/teams'
import { useNewestReply } from '../foundation/useNewestReply'
import { findAvatarAssets } from './runner/findAssets'
import { listMemberCandidates } from './team/listMemberCandidates'

const NO_TICKETS: readonly Ticket[] = []

/** A picture never changes under its id, so whoever comes back to a team sees its faces at once. */
let shownLast = { key: '', pictures: new Map<string, string>() }

/** By member: the pictures that were given to them, as data URLs, else those of the people on these tickets. */
export function useTeamAvatars(
  detail: TeamDetail | undefined,
  tickets = NO_TICKETS,
): ReadonlyMap<string, string> {
  const given = (detail?.members ?? []).flatMap(member => {
    const asset = findAvatarAssets(detail!.assets, member)[0]
    return asset ? [[member.id, asset.id] as const] : []
  })
  const key = given.join(' ')
  const known = shownLast.key === key ? shownLast.pictures : undefined

  async function read() {
    const found = await Promise.all(
      given.map(async ([memberId, assetId]) => {
        const data = await window.quartzMill.getTeamAssetData(assetId).catch(() => undefined)
        return data ? [[memberId, data.dataUrl] as const] : []
      }),
    )
    const pictures = new Map(found.flat())
    if (pictures.size === given.length) shownLast = { key, pictures }
    return pictures
  }
  const answer = useNewestReply(key || undefined, async () => known ?? read(), { keepLast: true })
  const loaded = known ?? answer
  const isLoading = given.length > 0 && !loaded

  return useMemo(() => {
    const people = new Map(listMemberCandidates(tickets).map(({ id, avatarUrl }) => [id, avatarUrl]))
    const members = isLoading ? [] : (detail?.members ?? [])
    return new Map(
      members.flatMap(({ id, jiraUserId }) => {
        const url = loaded?.get(id) ?? (jiraUserId && people.get(jiraUserId))
        return url ? [[id, url] as const] : []
      }),
    )
  }, [detail, tickets, loaded, isLoading])
}

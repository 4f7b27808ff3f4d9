import { useMemo } from 'react'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { TeamDetail } from '../../shared/teams/teams'
import { useNewestReply } from '../foundation/useNewestReply'
import { findAvatarAssets } from './runner/findAssets'
import { listMemberCandidates } from './team/listMemberCandidates'

const NO_TICKETS: readonly Ticket[] = []

/** By member: the pictures that were given to them, as data URLs, else those of the people on these tickets. */
export function useTeamAvatars(
  detail: TeamDetail | undefined,
  tickets = NO_TICKETS,
): ReadonlyMap<string, string> {
  const given = (detail?.members ?? []).flatMap(member => {
    const asset = findAvatarAssets(detail!.assets, member)[0]
    return asset ? [[member.id, asset.id] as const] : []
  })
  const loaded = useNewestReply(
    given.length > 0 ? given.join(' ') : undefined,
    () =>
      Promise.all(
        given.map(async ([memberId, assetId]) => {
          const data = await window.quartzMill.getTeamAssetData(assetId).catch(() => undefined)
          return data ? [[memberId, data.dataUrl] as const] : []
        }),
      ).then(found => new Map(found.flat())),
    { keepLast: true },
  )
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

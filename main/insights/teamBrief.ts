import { DAY_MS } from '../../shared/dayMs'
import type { MergeRequest } from '../../shared/gitlab/mergeRequests'
import type { TeamBrief, TeamMemberActivity } from '../../shared/insights/teamActivity'
import { logMain, summarizeError } from '../log'
import { listMergeRequestsOfTickets } from '../store/gitlab/mergeRequests'
import { listLastMoves } from '../store/jira/statusEvents'
import { saveTeamBrief } from '../store/teams/teamBriefs'
import { listTeams } from '../store/teams/teams'
import { inWorkspace } from '../store/workspaces/workspaceContext'
import { summaryKey, writeAgentSummaries } from './briefSummaries'
import { buildTeamActivity } from './teamActivity'

const WINDOW_HOURS = 24
const BLOCKER_STALE_DAYS = 3

type MemberBrief = TeamBrief['members'][number]

/** Sums up the last day in a few facts for each member. They are kept even when no model puts them into words. */
export async function generateTeamBrief(teamId: string, now: Date): Promise<TeamBrief> {
  const { team, since, members } = await buildTeamActivity(teamId, now, WINDOW_HOURS)
  const ticketIds = members.flatMap(({ tickets }) => tickets.map(({ id }) => id))
  const mergeRequests = listMergeRequestsOfTickets(ticketIds, since)
  const lastMoves = listLastMoves(ticketIds)
  const facts = members.map(activity => describeMember(activity, { mergeRequests, lastMoves, now }))
  // The workspace that is shown may be another client's, and have another gateway.
  const summaries = await inWorkspace(team.quartzmillWorkspaceId, () =>
    writeAgentSummaries(team.quartzmillWorkspaceId, facts),
  )
  const brief: TeamBrief = {
    teamId,
    generatedAt: now.toISOString(),
    members: facts.map(member => {
      const summary = summaries.get(summaryKey(member.displayName))
      return summary ? { ...member, summary } : member
    }),
  }
  saveTeamBrief(brief)
  return brief
}

interface TicketFacts {
  mergeRequests: ReadonlyMap<string, MergeRequest[]>
  lastMoves: ReadonlyMap<string, string>
  now: Date
}

function describeMember(
  activity: TeamMemberActivity,
  { mergeRequests, lastMoves, now }: TicketFacts,
): MemberBrief {
  const { member, tickets, commits } = activity
  return {
    memberId: member.id,
    displayName: member.displayName,
    commitCount: commits.length,
    ticketKeys: tickets.slice(0, 10).map(({ key }) => key),
    mergeRequests: tickets
      .flatMap(({ id }) => mergeRequests.get(id) ?? [])
      .slice(0, 8)
      .map(({ iid, state, title }) => ({ iid, state, title })),
    blockers: computeMemberBlockers(activity, lastMoves, now),
  }
}

/**
 * First the tickets in progress that nobody touched for days, then those that were moved back. The days that are told
 * are those since the last move: the last update may have been no more than a change of sprint.
 */
export function computeMemberBlockers(
  { tickets, statusChanges }: Pick<TeamMemberActivity, 'tickets' | 'statusChanges'>,
  lastMoves: ReadonlyMap<string, string>,
  now: Date,
): string[] {
  const moved = new Set(statusChanges.map(({ ticketKey }) => ticketKey))
  const daysSince = (time: string) => Math.floor((now.getTime() - Date.parse(time)) / DAY_MS)
  const sitting = tickets.flatMap(({ id, key, status, updatedAt }) => {
    if (status.category !== 'in_progress' || moved.has(key) || daysSince(updatedAt) < BLOCKER_STALE_DAYS)
      return []
    const days = daysSince(lastMoves.get(id) ?? updatedAt)
    return [`${key} sitting in ${status.name} for ${days}d with no movement`]
  })
  const returned = statusChanges
    .filter(({ fromStatusName, toStatusCategory }) => fromStatusName && toStatusCategory === 'todo')
    .map(
      ({ ticketKey, fromStatusName, toStatusName }) =>
        `${ticketKey} moved back to ${toStatusName ?? 'To Do'} from ${fromStatusName}`,
    )
  return [...sitting, ...returned]
}

/** Writes the teams' briefs one after another, and answers how many of them succeeded. */
export async function generateBriefsForWorkspaceTeams(workspaceId: string, now: Date): Promise<number> {
  let generated = 0
  for (const { id, name } of listTeams(workspaceId))
    try {
      await generateTeamBrief(id, now)
      generated += 1
    } catch (error) {
      logMain('warn', 'team.brief', `Brief generation failed for ${name}`, summarizeError(error))
    }
  return generated
}

/*
 * Finds the team that belongs to a Jira space and the member behind a user. The matcher indexes
 * the members once, so members added later aren't found by it.
 */
import type { Team, TeamMember } from '../../shared/teams/teams'

export function resolveTeamForSpace(teams: Team[], jiraSpaceId: string | undefined): Team | undefined {
  return jiraSpaceId ? teams.find(team => team.jiraProjectId === jiraSpaceId) : undefined
}

export function normalizeDisplayName(name: string): string {
  return name.trim().toLowerCase().replace(/\s+/g, ' ')
}

/** Finds the member behind a user by id, else by a name that only one member has. */
export function buildMemberMatcher<Member extends Pick<TeamMember, 'jiraUserId' | 'displayName'>>(
  members: Member[],
): (user: { id: string; displayName: string }) => Member | undefined {
  const byUserId = new Map<string, Member>()
  const byName = new Map<string, Member | undefined>()
  for (const member of members) {
    // If two members share an id, the first keeps it.
    if (member.jiraUserId && !byUserId.has(member.jiraUserId)) byUserId.set(member.jiraUserId, member)
    const name = normalizeDisplayName(member.displayName)
    // The name stays in the map with undefined, so a third member of that name can't claim it
    // either.
    byName.set(name, byName.has(name) ? undefined : member)
  }
  return ({ id, displayName }) => byUserId.get(id) ?? byName.get(normalizeDisplayName(displayName))
}

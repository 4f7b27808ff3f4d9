import type {
  TeamActivityResult,
  TeamCommentActivity,
  TeamCommitActivity,
  TeamMemberActivity,
  TeamStatusChange,
} from '../../shared/insights/teamActivity'
import type { Ticket } from '../../shared/jira/jiraTickets'
import type { Team, TeamMember } from '../../shared/teams/teams'
import { matchesLinkedGitLabUsers } from '../gitlab/identities/matchesLinkedGitLabUsers'
import type { CommitAuthor } from '../links/authorFinder'
import { getConnectionFromDb } from '../store/connections/connections'
import { type GitLabUser, listGitLabUsersFromDb } from '../store/gitlab/gitlabUsers'
import { listIdentityLinksFromDb } from '../store/gitlab/identityLinks'
import {
  listCommentsOfProject,
  listCommitsById,
  listLinkedJiraKeys,
  listTicketRowsOfPeople,
  type ProjectPeriod,
  readSignedCommits,
  readStatusChangesOfProject,
} from '../store/insights/teamActivity'
import { findUserFromDb } from '../store/jira/jiraUsers'
import { readTicketsByRow } from '../store/jira/tickets'
import { nextTurn } from '../store/nextTurn'
import { listTeamMembers } from '../store/teams/teamMembers'
import { getTeam } from '../store/teams/teams'

const HOUR_MS = 3_600_000
const COMMITS_PER_MEMBER = 200

/**
 * What each member of a team did lately and has in hand. Everything is read once for the whole team and then shared
 * out among its members. Other work has its turn between the steps, so that a large project holds nothing up.
 */
export async function buildTeamActivity(
  teamId: string,
  now: Date,
  activityWindowHours?: number,
): Promise<TeamActivityResult> {
  const stored = getTeam(teamId)
  if (!stored) throw new Error('Team not found.')
  const team = { ...stored, activityWindowHours: activityWindowHours ?? stored.activityWindowHours }
  const since = new Date(now.getTime() - team.activityWindowHours * HOUR_MS).toISOString()
  const members = listTeamMembers(teamId)
  const mirrored = withOwnConnections(team)
  const project = await readProjectActivity(mirrored, members, since)
  await nextTurn()
  const commits = await readCommits(mirrored, members, since)
  return {
    team,
    since,
    members: members.map(member => ({
      member,
      ...selectProjectActivity(project, member.jiraUserId),
      commits: commits.get(member.id) ?? [],
    })),
  }
}

/**
 * The team without connections that aren't its workspace's own. A team may name one that is gone or, after a setup
 * sync, one of another client's workspace.
 */
function withOwnConnections(team: Team): Team {
  const { quartzmillWorkspaceId, jiraConnectionId, gitlabConnectionId } = team
  const isOwn = (id: string | null | undefined) =>
    !!id && getConnectionFromDb(id)?.quartzmillWorkspaceId === quartzmillWorkspaceId
  return {
    ...team,
    jiraConnectionId: isOwn(jiraConnectionId) ? jiraConnectionId : undefined,
    gitlabConnectionId: isOwn(gitlabConnectionId) ? gitlabConnectionId : undefined,
  }
}

interface ProjectActivity {
  tickets: Ticket[]
  statusChanges: TeamStatusChange[]
  comments: TeamCommentActivity[]
}

async function readProjectActivity(
  { jiraConnectionId, jiraProjectId }: Team,
  members: readonly TeamMember[],
  since: string,
): Promise<ProjectActivity> {
  const userIds = members.flatMap(({ jiraUserId }) => jiraUserId ?? [])
  if (!jiraConnectionId || !jiraProjectId || !userIds.length)
    return { tickets: [], statusChanges: [], comments: [] }
  const period: ProjectPeriod = { connectionId: jiraConnectionId, projectId: jiraProjectId, since }
  const tickets = await readTicketsByRow(listTicketRowsOfPeople(period, userIds))
  await nextTurn()
  const statusChanges = await readStatusChangesOfProject(period)
  await nextTurn()
  return { tickets, statusChanges, comments: listCommentsOfProject(period) }
}

/** A person's tickets, and what happened to them or was done by that person elsewhere. */
function selectProjectActivity(
  { tickets, statusChanges, comments }: ProjectActivity,
  jiraUserId: TeamMember['jiraUserId'],
): Omit<TeamMemberActivity, 'member' | 'commits'> {
  if (!jiraUserId) return { tickets: [], statusChanges: [], comments: [] }
  const own = tickets.filter(({ assignee, reporter }) => [assignee?.id, reporter?.id].includes(jiraUserId))
  const ownIds = new Set(own.map(({ id }) => id))
  return {
    tickets: own,
    statusChanges: statusChanges.filter(
      ({ ticketId, actorUserId }) => ownIds.has(ticketId) || actorUserId === jiraUserId,
    ),
    comments: comments.filter(
      ({ ticketId, comment }) => ownIds.has(ticketId) || comment.author.id === jiraUserId,
    ),
  }
}

async function readCommits(
  { jiraConnectionId, gitlabConnectionId, gitlabProjectIds }: Team,
  members: readonly TeamMember[],
  since: string,
): Promise<Map<string, TeamCommitActivity[]>> {
  if (!gitlabConnectionId || !gitlabProjectIds.length) return new Map()
  const signed = await readSignedCommits(gitlabConnectionId, gitlabProjectIds, since)
  const gitlabUsers = new Map(listGitLabUsersFromDb(gitlabConnectionId).map(user => [user.id, user]))
  const authors = [...new Set(signed.map(({ author }) => author))]
  const links = jiraConnectionId ? listIdentityLinksFromDb(jiraConnectionId, gitlabConnectionId) : []

  const commitIds = members.map(member => {
    const linked = links.filter(({ jiraUserId }) => jiraUserId === member.jiraUserId)
    const userIds = new Set([member.gitlabUserId, ...linked.map(({ gitlabUserId }) => gitlabUserId)])
    const users = [...userIds].flatMap(id => gitlabUsers.get(id ?? '') ?? [])
    const ownAuthors = new Set(authors.filter(recognizeCommits(member, users)))
    const commits = signed.filter(({ author }) => ownAuthors.has(author)).slice(0, COMMITS_PER_MEMBER)
    return { memberId: member.id, ids: commits.map(({ id }) => id) }
  })
  await nextTurn()
  const allIds = [...new Set(commitIds.flatMap(({ ids }) => ids))]
  const jiraKeys = listLinkedJiraKeys(allIds)
  const commits = new Map(
    listCommitsById(allIds).map(commit => [
      commit.id,
      { ...commit, linkedJiraKeys: jiraKeys.get(commit.id) ?? [] },
    ]),
  )
  // A sync may have removed some of the commits since their ids were read.
  return new Map(commitIds.map(({ memberId, ids }) => [memberId, ids.flatMap(id => commits.get(id) ?? [])]))
}

/**
 * Tells whose commits are the member's, by all that Jira and GitLab know of the person. For a member whom neither knows
 * the author must have exactly the displayed name.
 */
function recognizeCommits(
  { jiraUserId, displayName }: TeamMember,
  gitlabUsers: readonly GitLabUser[],
): (commit: CommitAuthor) => boolean {
  const jiraUser = jiraUserId ? findUserFromDb(jiraUserId) : undefined
  const people = [...gitlabUsers, ...(jiraUser ? [jiraUser] : [])]
  if (!people.length) return ({ authorName }) => authorName === displayName
  return matchesLinkedGitLabUsers(people)
}

/*
 * Shows who committed what during a sprint. The sprint's tickets give the assignees, identity
 * links lead from each assignee to GitLab users, and those users pick their commits out of the
 * sprint's window. Commits that nobody picked can be listed by author. Everything is read from the
 * store, but both connections must have the status connected.
 */
import type { GitCommit } from '../../../../shared/gitlab/gitlabCommits'
import type { Person, Ticket } from '../../../../shared/jira/jiraTickets'
import { matchesLinkedGitLabUsers } from '../../../gitlab/identities/matchesLinkedGitLabUsers'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { listGitCommitsFromDb } from '../../../store/gitlab/commitQueries'
import { listSelectedGitLabProjectsFromDb } from '../../../store/gitlab/gitlabProjects'
import { type GitLabUser, listGitLabUsersFromDb } from '../../../store/gitlab/gitlabUsers'
import { listIdentityLinksFromDb } from '../../../store/gitlab/identityLinks'
import { listTicketsMovedOn } from '../../../store/insights/sprintTickets'
import { findTicketInScope, listTicketsForScope } from '../../../store/jira/ticketQueries'
import { flag, limit, text } from '../parameters'
import { defineTool } from '../tool'
import { sumChangedLines, summarizeCommit } from './commitSummary'
import { findSprint } from './findSprint'
import { requireWorkingGitLab } from './gitlabConnection'

const MOST_TICKETS = 1000
/**
 * Commits beyond this number are missing from all counts below, including commitsInWindow.
 */
const MOST_COMMITS = 5000
const MOST_UNMATCHED_AUTHORS = 15

export const summarizeSprintCommits = defineTool({
  name: 'summarize_sprint_gitlab_commits',
  description:
    "Summarize cached commits across the selected repositories during a sprint's dates, grouped by the sprint's Jira assignees through their linked GitLab users. Uses the current sprint scope; pass sprintId for any other cached sprint.",
  parameters: {
    sprintId: text('Optional when the conversation is already sprint-scoped.'),
    includeUnmatchedAuthors: flag(
      'Also list the top commit authors of the window who match no sprint assignee.',
    ),
    commitLimitPerUser: limit(25, 8),
  },
  run({ sprintId, includeUnmatchedAuthors, commitLimitPerUser }, { context }) {
    const jira = findConnectionForActiveWorkspace('jira')
    // Covers both a missing connection and one that doesn't work.
    if (jira?.status !== 'connected') throw new Error('Jira is not connected.')
    const gitlab = requireWorkingGitLab()
    const sprint = findSprint(context, sprintId)
    const { id, name, state, startsAt, endsAt } = sprint
    // The two dates are the window for the commits, so a sprint without both can't be summarized.
    if (!startsAt || !endsAt) throw new Error(`Sprint ${name} does not have cached start and end timestamps.`)

    const space = { connectionId: jira.id, projectId: context.ticketScope.projectId }
    const remaining = listTicketsForScope({ ...space, sprintId: id }, { limit: MOST_TICKETS })
    // Tickets that left the sprint still tell who worked in it. Those not found in this connection
    // and project become an empty array, which flatMap drops.
    const movedOn = listTicketsMovedOn(id).flatMap(ticket => findTicketInScope(space, ticket.id) ?? [])
    const tickets = [...remaining, ...movedOn]
    const projects = listSelectedGitLabProjectsFromDb(gitlab.id)
    const paths = new Map(projects.map(project => [project.id, project.pathWithNamespace]))
    // Read once for all participants. The commits picked by each and the rest for unmatchedAuthors
    // come from this one array.
    const commits = listGitCommitsFromDb({
      connectionId: gitlab.id,
      projectIds: [...paths.keys()],
      since: startsAt,
      until: endsAt,
      limit: MOST_COMMITS,
    })
    const users = new Map(listGitLabUsersFromDb(gitlab.id).map(user => [user.id, user]))
    const links = listIdentityLinksFromDb(jira.id, gitlab.id)
    // Holds the commit objects themselves, which works because both filters go over the same
    // array. A commit picked by two participants counts for each of them but is held here once.
    const matched = new Set<GitCommit>()
    const participants = groupByAssignee(tickets).map(({ person, keys }) => {
      // One person may have several links. A link whose GitLab user is no longer stored is passed
      // over.
      const linked = links
        .filter(({ jiraUserId }) => jiraUserId === person.id)
        .flatMap(({ gitlabUserId }) => users.get(gitlabUserId) ?? [])
      const own = commits.filter(matchesLinkedGitLabUsers(linked))
      for (const commit of own) matched.add(commit)
      return {
        jiraUser: { id: person.id, displayName: person.displayName, email: person.email },
        ticketCount: keys.length,
        ticketKeys: keys.toSorted(),
        gitlabUsers: linked.map(describeUser),
        commitCount: own.length,
        ...sumChangedLines(own),
        commits: own
          .slice(0, commitLimitPerUser)
          .map(commit => ({ ...summarizeCommit(commit), project: paths.get(commit.projectId) })),
      }
    })
    // ticketCount includes tickets without an assignee, so it can exceed the sum over the
    // participants. A movedOnUnfinished of 0 is left out.
    return {
      sprint: {
        id,
        name,
        state,
        startsAt,
        endsAt,
        ticketCount: tickets.length,
        movedOnUnfinished: movedOn.length || undefined,
      },
      gitlab: {
        selectedProjectCount: projects.length,
        selectedProjects: [...paths.values()],
        commitsInWindow: commits.length,
      },
      participants,
      unmatchedAuthors: includeUnmatchedAuthors
        ? summarizeAuthors(commits.filter(commit => !matched.has(commit)))
        : undefined,
    }
  },
})

/** The keys of each assignee's tickets, beginning with whoever has most. */
function groupByAssignee(tickets: readonly Ticket[]): { person: Person; keys: string[] }[] {
  const groups = new Map<string, { person: Person; keys: string[] }>()
  for (const { assignee, key } of tickets) {
    // A ticket without an assignee leads to no GitLab user, so it makes no group.
    if (!assignee) continue
    const group = groups.get(assignee.id) ?? { person: assignee, keys: [] }
    groups.set(assignee.id, group)
    group.keys.push(key)
  }
  // People with equally many tickets are ordered by name, which keeps the order steady between
  // calls.
  return [...groups.values()].sort(
    (a, b) => b.keys.length - a.keys.length || a.person.displayName.localeCompare(b.person.displayName),
  )
}

/**
 * Names the fields one by one, so nothing else from the user record reaches the model.
 */
function describeUser({ id, displayName, username, email }: GitLabUser) {
  return { id, displayName, username, email }
}

function summarizeAuthors(commits: readonly GitCommit[]) {
  const authors = new Map<string, { author: string; email?: string; commitCount: number }>()
  for (const { authorName, authorEmail } of commits) {
    // Name and email together identify an author, without regard to case or outer spaces; a
    // missing email equals an empty one. Writing the pair as JSON keeps the two parts from running
    // into each other.
    const key = JSON.stringify([authorName, authorEmail ?? ''].map(part => part.trim().toLowerCase()))
    // The spelling of the first commit seen is the one shown.
    const author = authors.get(key) ?? { author: authorName, email: authorEmail, commitCount: 0 }
    authors.set(key, author)
    author.commitCount += 1
  }
  // Sorting comes before cutting, so the 15 that remain are those with the most commits.
  return [...authors.values()]
    .sort((a, b) => b.commitCount - a.commitCount || a.author.localeCompare(b.author))
    .slice(0, MOST_UNMATCHED_AUTHORS)
}

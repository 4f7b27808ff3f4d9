/*
 * Gathers one person's tickets, commits and merged merge requests from the local store for a
 * window of time. The search text is first matched to Jira users; the first match leads through
 * identity links to GitLab accounts, and only where no link is found are GitLab users matched by
 * the same text. Commits are then filtered by those accounts, while tickets are counted for the
 * one Jira user. Warnings and notes in the answer tell the model when figures may mix people or
 * leave commits out.
 */
import { matchesLinkedGitLabUsers } from '../../../gitlab/identities/matchesLinkedGitLabUsers'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { listGitCommitsFromDb } from '../../../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../../../store/gitlab/commitRecords'
import { type GitLabUser, listGitLabUsersFromDb } from '../../../store/gitlab/gitlabUsers'
import { listIdentityLinksFromDb } from '../../../store/gitlab/identityLinks'
import { countMergedMergeRequestsForUsernames } from '../../../store/gitlab/mergeRequests'
import { listJiraUsersFromDb } from '../../../store/jira/jiraUsers'
import { countTicketsForAssignee } from '../../../store/jira/ticketQueries'
import { sumChangedLines } from '../gitlab/commitSummary'
import { requiredText, text } from '../parameters'
import { defineTool } from '../tool'
import { readBounds } from './timeBounds'

/**
 * This caps the commits of everybody in the window, before they are filtered by person. Somebody
 * with few commits can therefore still be undercounted in a busy window.
 */
const MOST_COMMITS = 5000
const MOST_NAMES = 10

export const getPersonActivity = defineTool({
  name: 'get_person_activity',
  description:
    'Everything one person did in a window, joined across Jira and GitLab via identity links: tickets assigned/completed, commits, lines changed, merged MRs.',
  parameters: { nameOrEmail: requiredText(), since: text('ISO date.'), until: text('ISO date.') },
  run({ nameOrEmail, since, until }) {
    const jiraId = findConnectionForActiveWorkspace('jira')?.id
    const gitlabId = findConnectionForActiveWorkspace('gitlab')?.id
    if (!jiraId && !gitlabId) throw new Error('Neither Jira nor GitLab is connected.')
    const needle = nameOrEmail.trim().toLowerCase()
    // An empty needle would be part of every display name and so match everybody.
    if (!needle) throw new Error('nameOrEmail is required.')
    const bounds = readBounds({ since, until })

    // With one service missing its list stays empty, and the other service still answers.
    const jiraUsers = jiraId ? findPeople(listJiraUsersFromDb(jiraId), needle) : []
    const [jiraUser] = jiraUsers
    const known = gitlabId ? listGitLabUsersFromDb(gitlabId) : []
    const linked = jiraUser && gitlabId ? findLinked(known, jiraUser.id, jiraId!, gitlabId) : []
    const identityLinked = linked.length > 0
    // Links win over names: a linked account is found even if its GitLab name differs entirely
    // from the Jira one.
    const gitlabUsers = identityLinked ? linked : findPeople(known, needle)
    // Fails instead of answering with zeros, which would read as a person who did nothing.
    if (!jiraUser && !gitlabUsers.length) throw new Error(`No Jira or GitLab user matches "${nameOrEmail}".`)

    const listed =
      gitlabId && gitlabUsers.length
        ? listGitCommitsFromDb({ connectionId: gitlabId, ...bounds, limit: MOST_COMMITS })
        : []
    const commits = listed.filter(matchesLinkedGitLabUsers(gitlabUsers))
    // Only the first Jira match is counted, even when several people fit; the warning covers that
    // case.
    const countTickets = (doneOnly: boolean) =>
      jiraUser ? countTicketsForAssignee(jiraId!, jiraUser.id, { ...bounds, doneOnly }) : 0
    // Accounts without a username drop out here, as merge requests are counted by username.
    const usernames = gitlabUsers.flatMap(({ username }) => username ?? [])
    // Several GitLab accounts are no cause for a warning when links tie them to the one Jira user.
    return {
      warning: warnOfSeveral(jiraUsers) ?? (identityLinked ? undefined : warnOfSeveral(gitlabUsers)),
      jiraUser: jiraUser && { displayName: jiraUser.displayName, email: jiraUser.email },
      gitlabUsers: gitlabUsers.map(({ displayName, username }) => ({ displayName, username })),
      identityLinked,
      window: { since, until },
      ticketsAssigned: countTickets(false),
      ticketsCompleted: countTickets(true),
      commitCount: commits.length,
      ...sumChangedLines(commits),
      mergedMrCount: gitlabId
        ? countMergedMergeRequestsForUsernames(gitlabId, usernames, bounds.since, bounds.until)
        : 0,
      note: listed.length === MOST_COMMITS ? describeRest(listed.at(-1)!) : undefined,
    }
  },
})

/** Says that several people go by the name: the work of all Annas would otherwise be told as that of one. */
function warnOfSeveral(people: readonly { displayName: string }[]): string | undefined {
  // Accounts that share a display name count once, so one person's two accounts raise no warning.
  const names = [...new Set(people.map(({ displayName }) => displayName))]
  if (names.length < 2) return undefined
  return `Several people match: ${names.slice(0, MOST_NAMES).join(', ')}. These figures may mix them: ask for each by the whole name or email.`
}

/** Says which commits weren't looked through, so that they don't pass for none. */
function describeRest({ committedAt }: GitCommitRecord): string {
  // Relies on the commits coming newest first, so that the last one read marks where reading
  // stopped.
  return `The window holds more commits than are read at once: those before ${committedAt} are not counted here. Ask for them with an earlier "until".`
}

/** Finds people by a part of their names, unless that is somebody's whole name: "Ian Brown" is not Brian Brown. */
function findPeople<Known extends Pick<GitLabUser, 'displayName' | 'email' | 'username'>>(
  people: readonly Known[],
  needle: string,
): Known[] {
  // The needle must already be in lower case. A missing email or username gives undefined and
  // never matches.
  const isSame = (text: string | undefined) => text?.toLowerCase() === needle
  // One whole match switches the partial search off for everybody: "ann" finds Ann Lee and Joanna,
  // but once somebody is called just Ann, it finds her alone. Emails and usernames have to match
  // whole in either case.
  const isWholeName = people.some(({ displayName }) => isSame(displayName))
  return people.filter(
    ({ displayName, email, username }) =>
      (isWholeName ? isSame(displayName) : displayName.toLowerCase().includes(needle)) ||
      isSame(email) ||
      isSame(username),
  )
}

function findLinked(
  users: readonly GitLabUser[],
  jiraUserId: string,
  jiraConnectionId: string,
  gitlabConnectionId: string,
): GitLabUser[] {
  const links = listIdentityLinksFromDb(jiraConnectionId, gitlabConnectionId)
  // One Jira user may be linked to several GitLab accounts, so all their ids are collected.
  const own = new Set(links.filter(link => link.jiraUserId === jiraUserId).map(link => link.gitlabUserId))
  return users.filter(({ id }) => own.has(id))
}

/*
 * Counts the commits of a window by person and by day, and sums up those of the window before for
 * comparison. Rows are handed over one at a time and added to running totals, so the commits
 * themselves aren't kept. Each row's author is first resolved to a person, through the links
 * between GitLab and Jira users where there is one, and the person's key decides which total
 * grows.
 */
import { historyBegin } from '../../gitlab/historyBegin'
import { authorFinder, type CommitAuthor } from '../../links/authorFinder'
import { UNKNOWN_AUTHOR } from '../../store/gitlab/commitRecords'
import { listGitLabUsersFromDb } from '../../store/gitlab/gitlabUsers'
import { listIdentityLinksFromDb } from '../../store/gitlab/identityLinks'
import { listCommitsSince, readCommitRows, sumUpCommits } from '../../store/insights/analyticsRows'
import { findUserFromDb } from '../../store/jira/jiraUsers'
import { nextTurn } from '../../store/nextTurn'
import { knownSince } from './knownSince'
import type { AnalyticsScope } from './scope'

/**
 * The running totals of one person. Lines leave out those of commits that only repeat lines
 * counted elsewhere.
 */
export interface Contributor {
  userKey: string
  displayName: string
  jiraUserId?: string
  gitlabUserId?: string
  commits: number
  lines: number
  touchedRepos: Set<string>
}

export interface CommitFigures {
  /** Most commits first. */
  contributors: Contributor[]
  previous: { commits: number; lines: number }
  /** From when on all commits are known; absent while that isn't known of every project. */
  since?: string
  /** The number of commits by day, "YYYY-MM-DD". */
  perDay: Map<string, number>
  /** How many commits lack their line counts and are new enough for them to be filled in. */
  missingLineStats: number
}

export async function readCommitFigures(
  scope: AnalyticsScope,
  previous: AnalyticsScope,
  now: Date,
): Promise<CommitFigures> {
  const figures: CommitFigures = {
    contributors: [],
    previous: { commits: 0, lines: 0 },
    since: '',
    perDay: new Map(),
    missingLineStats: 0,
  }
  const { gitlabConnectionId, gitlabProjectIds } = scope
  // Without a connection or projects the figures stay empty, and the database isn't asked.
  if (!gitlabConnectionId || !gitlabProjectIds.length) return figures

  figures.previous = sumUpCommits(gitlabConnectionId, gitlabProjectIds, previous)
  figures.since = knownSince(listCommitsSince(gitlabProjectIds))
  await nextTurn()
  const contributors = new Map<string, Contributor>()
  // Made once before the rows are read, because it loads all links and users.
  const identify = contributorFinder(scope)
  const countedSince = historyBegin(now)
  await readCommitRows(gitlabConnectionId, gitlabProjectIds, scope.since, scope.until, row => {
    const { at, projectId, authorName, authorEmail, authorUserId, lines, lacksLineStats, repeatsLines } = row
    // Comes before the check for unknown authors, whose commits can lack line counts too. Commits
    // that repeat lines are left out, since their lines aren't counted anyway.
    if (lacksLineStats && !repeatsLines && at >= countedSince) figures.missingLineStats += 1
    if (authorName === UNKNOWN_AUTHOR) return
    // The first ten characters of the time are its date, so the days are those of the time as it
    // is stored.
    countOne(figures.perDay, at.slice(0, 10))
    const person = identify({
      authorName,
      authorEmail: authorEmail ?? undefined,
      authorUserId: authorUserId ?? undefined,
    })
    let contributor = contributors.get(person.userKey)
    if (!contributor) {
      // The person is copied, because the finder hands out the same object for each of their
      // commits and must not see the totals.
      contributor = { ...person, commits: 0, lines: 0, touchedRepos: new Set() }
      contributors.set(person.userKey, contributor)
    }
    contributor.commits += 1
    // A commit that repeats lines still counts as a commit, and its project as touched.
    contributor.lines += repeatsLines ? 0 : lines
    contributor.touchedRepos.add(projectId)
  })
  // People with equal counts stay in the order in which their first commits were read.
  figures.contributors = [...contributors.values()].sort((a, b) => b.commits - a.commits)
  return figures
}

type Person = Pick<Contributor, 'userKey' | 'displayName' | 'jiraUserId' | 'gitlabUserId'>

/**
 * Finds out who made a commit. Somebody whose GitLab and Jira users are linked counts as the Jira user, as they do for
 * tickets, whatever name the commit is signed with. Others go by what the commit says of them.
 */
function contributorFinder({
  jiraConnectionId,
  gitlabConnectionId,
}: AnalyticsScope): (commit: CommitAuthor) => Person {
  // Links belong to a Jira connection. Without one nobody is linked, and everybody goes by their
  // commits.
  const links = jiraConnectionId ? listIdentityLinksFromDb(jiraConnectionId, gitlabConnectionId) : []
  const jiraUserIds = new Map(links.map(({ gitlabUserId, jiraUserId }) => [gitlabUserId, jiraUserId]))
  // Only linked users are searched. Anybody else would gain nothing from a match, since their key
  // comes from the commit.
  const findLinked = authorFinder(
    listGitLabUsersFromDb(gitlabConnectionId).filter(({ id }) => jiraUserIds.has(id)),
  )
  const people = new Map<string, Person>()
  return commit => {
    const { authorName, authorEmail, authorUserId } = commit
    const linked = findLinked(commit)
    // The surest sign comes first: the linked Jira user, the GitLab user's id, the address, then
    // the name. "Zoe@x" and "zoe@x" give one key, but a commit with only the name "Zoe" gives
    // another.
    const userKey =
      (linked && jiraUserIds.get(linked.id)) ??
      authorUserId ??
      authorEmail?.trim().toLowerCase() ??
      authorName
    // The first commit read under a key settles the person's name, so later spellings don't change
    // it.
    let person = people.get(userKey)
    if (!person) {
      // For a linked person the key is the Jira user's id, so it finds the name there. The
      // commit's name serves if that user isn't stored.
      person = linked
        ? {
            userKey,
            displayName: findUserFromDb(userKey)?.displayName ?? authorName,
            jiraUserId: userKey,
            gitlabUserId: linked.id,
          }
        : { userKey, displayName: authorName, ...(authorUserId && { gitlabUserId: authorUserId }) }
      people.set(userKey, person)
    }
    return person
  }
}

/**
 * Adds one to a key's count, starting from zero for a key not seen before.
 */
export function countOne<Key>(counts: Map<Key, number>, key: Key): void {
  counts.set(key, (counts.get(key) ?? 0) + 1)
}

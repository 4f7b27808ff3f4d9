import { listDistinctGitCommitAuthorIdentitiesFromDb } from '../../store/gitlab/commitQueries'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import { listGitLabUsersFromDb, upsertGitLabUsers } from '../../store/gitlab/gitlabUsers'
import { moveIdentityLinks } from '../../store/gitlab/identityLinks'
import { hasToStop, type SyncRun, store, workOn } from '../../sync/run'
import { listGitLabProjectMembers } from '../client/projects'
import { matchMembersToAuthors } from '../identities/matchMembersToAuthors'
import { usersFromCommits } from '../usersFromCommits'
import { GITLAB_PROJECT_CONCURRENCY } from './gitlabRun'

export async function ensureGitLabUsersFromCommits(run: SyncRun): Promise<void> {
  await store(run, connectionId => {
    // Of several names with the same address the last one counts, and `usersFromCommits` takes the first that it is
    // given.
    const authors = listDistinctGitCommitAuthorIdentitiesFromDb(connectionId).reverse()
    upsertGitLabUsers(connectionId, usersFromCommits(connectionId, authors))
  })
}

/** GitLab answers 60 lists of members a minute. With any more, all that people ask of it would have to wait, too. */
const MEMBER_LISTS_PER_RUN = 50

/**
 * Stores the members of these projects. One whose members GitLab doesn't tell is passed over: its people are known from
 * their commits.
 */
export async function refreshGitLabUsersFromProjectMembers(
  run: SyncRun,
  projects: readonly GitLabProjectRecord[],
): Promise<void> {
  const lists = await workOn(
    run,
    projects.slice(0, MEMBER_LISTS_PER_RUN),
    project =>
      listGitLabProjectMembers(run, project).catch(error => {
        if (hasToStop(run)) throw error
        return []
      }),
    GITLAB_PROJECT_CONCURRENCY,
  )
  const members = lists.flatMap(list => list ?? [])
  const users = [...new Map(members.map(user => [user.id, user])).values()]
  if (!users.length) return
  await store(run, connectionId => {
    const authors = matchMembersToAuthors(users, listGitLabUsersFromDb(connectionId))
    upsertGitLabUsers(
      connectionId,
      users.map(user => ({ ...user, email: user.email ?? authors.get(user.id)?.email })),
    )
    for (const [memberId, author] of authors) moveIdentityLinks(connectionId, author.id, memberId)
  })
}

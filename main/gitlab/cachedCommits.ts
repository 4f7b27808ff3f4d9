import type { GitLabListCommitsInput, GitLabSearchCommitsInput } from '../../shared/gitlab/gitlabCommits'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import {
  type CommitAuthor,
  listDistinctGitCommitAuthorIdentitiesFromDb,
  listGitCommitAuthorsFromDb,
  listGitCommitsFromDb,
  searchGitCommitsFromDb,
} from '../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../store/gitlab/commitRecords'
import { listGitLabUsersFromDb } from '../store/gitlab/gitlabUsers'
import { countIncompleteGitCommitsFromDb } from '../store/gitlab/incompleteCommits'
import { matchesLinkedGitLabUsers } from './identities/matchesLinkedGitLabUsers'

/** The functions of this file read what is stored of the active workspace's GitLab. Without one, they find nothing. */

const gitlabId = () => findConnectionForActiveWorkspace('gitlab')?.id

export function listCachedGitLabCommits({
  authorUserIds,
  ...filter
}: GitLabListCommitsInput = {}): GitCommitRecord[] {
  const connectionId = gitlabId()
  if (!connectionId) return []
  if (!authorUserIds?.length) return listGitCommitsFromDb({ ...filter, connectionId })
  const authors = listAuthorsBehind(connectionId, authorUserIds)
  return authors.length > 0 ? listGitCommitsFromDb({ ...filter, connectionId, authors }) : []
}

/**
 * Finds the names and addresses under which these people commit. A commit doesn't say which user wrote it, only a name
 * and an address, and people have several of both.
 */
function listAuthorsBehind(connectionId: string, userIds: readonly string[]): CommitAuthor[] {
  const isTheirs = matchesLinkedGitLabUsers(
    listGitLabUsersFromDb(connectionId).filter(({ id }) => userIds.includes(id)),
  )
  return listDistinctGitCommitAuthorIdentitiesFromDb(connectionId).filter(isTheirs)
}

export function listCachedGitLabCommitAuthors({ projectIds }: { projectIds?: string[] } = {}): string[] {
  const connectionId = gitlabId()
  return connectionId ? listGitCommitAuthorsFromDb(connectionId, projectIds) : []
}

export function searchCachedGitLabCommits({
  query,
  limit,
  ...within
}: GitLabSearchCommitsInput): GitCommitRecord[] {
  const connectionId = gitlabId()
  return connectionId ? searchGitCommitsFromDb(connectionId, query, limit, within) : []
}

export function getIncompleteGitCommitsStats(): { count: number } {
  const connectionId = gitlabId()
  return { count: connectionId ? countIncompleteGitCommitsFromDb(connectionId) : 0 }
}

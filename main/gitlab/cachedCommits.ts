import type { GitLabListCommitsInput } from '../../shared/gitlabCommits'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import {
  listGitCommitAuthorsFromDb,
  listGitCommitsFromDb,
  searchGitCommitsFromDb,
} from '../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../store/gitlab/commitRecords'
import { countIncompleteGitCommitsFromDb } from '../store/gitlab/incompleteCommits'

/** What is stored of the active workspace's GitLab. Without one there is nothing. */

const gitlabId = () => findConnectionForActiveWorkspace('gitlab')?.id

export function listCachedGitLabCommits(filter: GitLabListCommitsInput = {}): GitCommitRecord[] {
  const connectionId = gitlabId()
  return connectionId ? listGitCommitsFromDb({ ...filter, connectionId }) : []
}

export function listCachedGitLabCommitAuthors({ projectIds }: { projectIds?: string[] } = {}): string[] {
  const connectionId = gitlabId()
  return connectionId ? listGitCommitAuthorsFromDb(connectionId, projectIds) : []
}

export function searchCachedGitLabCommits(query: string, limit?: number): GitCommitRecord[] {
  const connectionId = gitlabId()
  return connectionId ? searchGitCommitsFromDb(connectionId, query, limit) : []
}

export function getIncompleteGitCommitsStats(): { count: number } {
  const connectionId = gitlabId()
  return { count: connectionId ? countIncompleteGitCommitsFromDb(connectionId) : 0 }
}

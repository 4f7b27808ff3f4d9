import type { ConnectionSummary } from '../../../../shared/connections/connections'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { findGitCommitByShaAcrossProjects } from '../../../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../../../store/gitlab/commitRecords'

const NOT_CONNECTED = 'GitLab is not connected.'

/** For what was mirrored while the connection still worked. */
export function requireGitLab(): ConnectionSummary {
  const connection = findConnectionForActiveWorkspace('gitlab')
  if (!connection) throw new Error(NOT_CONNECTED)
  return connection
}

export function requireWorkingGitLab(): ConnectionSummary {
  const connection = requireGitLab()
  if (connection.status !== 'connected') throw new Error(NOT_CONNECTED)
  return connection
}

/** By its sha, or the beginning of it. */
export function requireCommit(sha: string): GitCommitRecord {
  const commit = findGitCommitByShaAcrossProjects(requireGitLab().id, sha)
  if (!commit) throw new Error(`Commit not found in cache: ${sha}`)
  return commit
}

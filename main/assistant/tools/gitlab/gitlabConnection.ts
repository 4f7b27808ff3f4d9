import type { ConnectionSummary } from '../../../../shared/connections/connections'
import { findConnectionForActiveWorkspace } from '../../../store/connections/connections'
import { findGitCommitByShaAcrossProjects } from '../../../store/gitlab/commitQueries'
import type { GitCommitRecord } from '../../../store/gitlab/commitRecords'

const NOT_CONNECTED = 'GitLab is not connected.'

/** The connection, even if it doesn't work any more: what was mirrored until then can still be read. */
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

/** Finds a commit by its sha, or by the beginning of it. */
export function requireCommit(sha: string): GitCommitRecord {
  const commit = findGitCommitByShaAcrossProjects(requireGitLab().id, sha)
  if (!commit) throw new Error(`Commit not found in cache: ${sha}`)
  return commit
}

import { linkCommitsToTickets } from '../links/linkCommitsToTickets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { type ChangedPath, upsertCommitChangedPaths } from '../store/gitlab/commitChangedPaths'
import type { GitCommitRecord } from '../store/gitlab/commitRecords'
import { upsertGitCommits } from '../store/gitlab/gitCommits'
import { upsertGitLabUsers } from '../store/gitlab/gitlabUsers'
import { listKnownJiraKeysFromDb } from '../store/jira/ticketKeys'
import { usersFromCommits } from './usersFromCommits'

export interface CommitLinking {
  /** Absent while the workspace has no connected Jira: nothing is linked then. */
  jiraConnectionId?: string
  /** Whether only keys of stored tickets count; true when absent. */
  strictJiraKeys?: boolean
  /** The keys of all stored tickets, when the caller has them already. */
  knownKeys?: ReadonlySet<string>
}

/** Prepares to link commits to the tickets of the active workspace's Jira. */
export function beginCommitLinking(strictJiraKeys = true): CommitLinking {
  const jira = findConnectionForActiveWorkspace('jira')
  if (jira?.status !== 'connected') return {}
  return { jiraConnectionId: jira.id, strictJiraKeys, knownKeys: listKnownJiraKeysFromDb(jira.id) }
}

/**
 * Writes commits with their authors and changed paths, and links them to the tickets that they mention. Returns how
 * many links that makes. For use within the store function of a run.
 */
export function storeCommits(
  connectionId: string,
  commits: readonly GitCommitRecord[],
  { jiraConnectionId, strictJiraKeys = true, knownKeys }: CommitLinking = {},
  changedPaths: ReadonlyMap<string, ChangedPath[]> = new Map(),
): number {
  upsertGitCommits(connectionId, commits)
  upsertGitLabUsers(connectionId, usersFromCommits(connectionId, commits))
  for (const { id } of commits) {
    const paths = changedPaths.get(id)
    if (paths) upsertCommitChangedPaths(id, paths)
  }
  return linkCommitsToTickets(jiraConnectionId, commits, strictJiraKeys, knownKeys)
}

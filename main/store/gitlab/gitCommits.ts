/*
 * Stores commits in `git_commits`, sets their line counts and deletes them along with the rows
 * that refer to them. A commit is known by its project and sha, so storing it again merges into
 * the row already there. Storing and deleting each run in one transaction, because each touches
 * several rows or tables that have to change together. The SQL is SQLite's, and lists of ids
 * travel as one JSON text.
 */
import { inTransaction, statement } from '../database'
import { asBrought, updateChanged } from '../updateChanged'
import { type GitCommitRecord, normalizeGitCommit } from './commitRecords'
import { countCommitsOnce } from './repeatedCommits'

/**
 * What a stored commit becomes when it is read again: each source knows other things of it, so nothing known gives
 * way to nothing, and a text to none that is shorter, unless it was only the sha.
 */
const MERGED = {
  title: 'excluded.title',
  message: `CASE WHEN length(excluded.message) > length(message) OR message IN (sha, short_sha)
                 THEN excluded.message ELSE message END`,
  author_name: 'excluded.author_name',
  author_email: 'excluded.author_email',
  author_user_id: 'excluded.author_user_id',
  committed_at: 'excluded.committed_at',
  parent_shas_json: `CASE excluded.parent_shas_json WHEN '[]' THEN parent_shas_json
                                                    ELSE excluded.parent_shas_json END`,
  web_url: 'excluded.web_url',
  lines_added: 'coalesce(excluded.lines_added, lines_added)',
  lines_deleted: 'coalesce(excluded.lines_deleted, lines_deleted)',
  lines_total: 'coalesce(excluded.lines_total, lines_total)',
  authored_at: 'coalesce(excluded.authored_at, authored_at)',
}

const UPSERT_COMMIT = `
  INSERT INTO git_commits (id, connection_id, project_id, sha, short_sha, synced_at, ${Object.keys(MERGED)})
  VALUES (@id, @connectionId, @projectId, @sha, @shortSha, @now, @title, @message, @authorName, @authorEmail,
          @authorUserId, @committedAt, @parents, @webUrl, @linesAdded, @linesDeleted, @linesTotal, @authoredAt)
  ON CONFLICT (project_id, sha) ${updateChanged(MERGED, asBrought('synced_at'))}`

export function upsertGitCommits(connectionId: string, commits: readonly GitCommitRecord[]): void {
  const now = new Date().toISOString()
  const upsert = statement(UPSERT_COMMIT)
  inTransaction(() => {
    // A commit without `parentShas` is written as '[]', which the merge takes as unknown and so
    // leaves the stored parents alone. Missing line counts become null for the same reason, while
    // a count of 0 is kept as a real number.
    for (const { parentShas = [], ...commit } of commits.map(normalizeGitCommit))
      upsert.run({
        ...commit,
        connectionId,
        authorEmail: commit.authorEmail || null,
        authorUserId: commit.authorUserId || null,
        parents: JSON.stringify(parentShas),
        linesAdded: commit.linesAdded ?? null,
        linesDeleted: commit.linesDeleted ?? null,
        linesTotal: commit.linesTotal ?? null,
        authoredAt: commit.authoredAt ?? null,
        now,
      })
    // The empty array makes `flatMap` drop commits that have no authored date.
    const written = commits.flatMap(({ authoredAt }) => authoredAt ?? [])
    // Runs after the loop, when all rows of the batch are in, and once for each project however
    // many commits it brought.
    for (const projectId of new Set(commits.map(commit => commit.projectId)))
      countCommitsOnce(projectId, written)
  })
}

export interface LineStats {
  linesAdded: number
  linesDeleted: number
  linesTotal: number
}

/**
 * Replaces all three numbers outright, unlike the upsert, which keeps a stored number when the new
 * one is null.
 */
const SET_LINE_STATS = `
  UPDATE git_commits SET lines_added = @linesAdded, lines_deleted = @linesDeleted, lines_total = @linesTotal
  WHERE connection_id = @connectionId AND project_id = @projectId AND sha = @sha`

/** False when no such commit is stored. */
export function updateGitCommitLineStats(
  connectionId: string,
  projectId: string,
  sha: string,
  { linesAdded, linesDeleted, linesTotal }: LineStats,
): boolean {
  const values = { connectionId, projectId, sha, linesAdded, linesDeleted, linesTotal }
  // SQLite counts matched rows even if their values stay the same, so writing equal numbers again
  // still gives true.
  return statement(SET_LINE_STATS).run(values).changes > 0
}

/**
 * One placeholder takes a whole list, for example '["a","b"]', so the statement's text is the same
 * for any number of ids.
 */
const LISTED = 'SELECT value FROM json_each(?)'

/** Deletes commits with their changed paths and ticket links. Links that people made or removed can be kept. */
export function deleteGitCommitsByIds(
  commitIds: readonly string[],
  { keepsManualLinks = false } = {},
): number {
  const ids = JSON.stringify(commitIds)
  const links = keepsManualLinks ? ` AND link_source <> 'manual'` : ''
  if (commitIds.length)
    inTransaction(() => {
      // Paths and links go first, while the commits they refer to still exist.
      statement(`DELETE FROM commit_changed_paths WHERE commit_id IN (${LISTED})`).run(ids)
      statement(`DELETE FROM commit_ticket_links WHERE commit_id IN (${LISTED})${links}`).run(ids)
      statement(`DELETE FROM git_commits WHERE id IN (${LISTED})`).run(ids)
    })
  // Counts the ids that were passed in, not the rows that were found.
  return commitIds.length
}

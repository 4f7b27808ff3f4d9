import type { CommitTicketLink, GitCommit } from '../../../shared/gitlabCommits'
import { statement, writeAll } from '../database'

/** What a person decided stays: neither their link's source nor a removal gives way to what a text mentions. */
const UPSERT_LINK = `
  INSERT INTO commit_ticket_links (id, commit_id, ticket_id, jira_key, link_source, confidence, created_at)
  VALUES (@id, @commitId, @ticketId, @jiraKey, @linkSource, @confidence, @now)
  ON CONFLICT (commit_id, ticket_id) DO UPDATE SET
    jira_key = excluded.jira_key,
    link_source = CASE WHEN link_source = 'manual' THEN link_source ELSE excluded.link_source END,
    confidence = CASE WHEN link_source = 'manual' THEN confidence ELSE excluded.confidence END,
    suppressed = CASE WHEN excluded.link_source = 'manual' THEN 0 ELSE suppressed END`

export function upsertCommitTicketLinks(links: readonly CommitTicketLink[]): void {
  const now = new Date().toISOString()
  writeAll(
    UPSERT_LINK,
    links.map(({ confidence, ...link }) => ({
      ...link,
      confidence: confidence === undefined ? null : String(confidence),
      now,
    })),
  )
}

const UNLINKED_COMMITS = `
  SELECT id, title, message FROM git_commits
  WHERE connection_id = ? AND NOT EXISTS (SELECT 1 FROM commit_ticket_links WHERE commit_id = git_commits.id)
  ORDER BY committed_at DESC LIMIT ?`

/** Newest first. A link that was removed counts as one. */
export function listUnlinkedGitCommitsFromDb(
  connectionId: string,
  limit: number,
): Pick<GitCommit, 'id' | 'title' | 'message'>[] {
  return statement<Pick<GitCommit, 'id' | 'title' | 'message'>>(UNLINKED_COMMITS).all(connectionId, limit)
}

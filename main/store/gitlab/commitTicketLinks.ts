import type { CommitTicketLink, GitCommit } from '../../../shared/gitlab/gitlabCommits'
import { statement } from '../database'
import { readInTurns } from '../readInTurns'
import { updateChanged } from '../updateChanged'
import { withoutNulls } from '../withoutNulls'
import {
  type CommitRow,
  type GitCommitRecord,
  NEWEST_COMMIT_FIRST,
  rowToGitCommit,
  SELECT_COMMITS,
} from './commitRecords'
import { writeTicketLinks } from './writeTicketLinks'

/** What a person decided stays: neither their link's source nor a removal gives way to what a text mentions. */
const MERGED = {
  jira_key: 'excluded.jira_key',
  link_source: `CASE WHEN link_source = 'manual' THEN link_source ELSE excluded.link_source END`,
  confidence: `CASE WHEN link_source = 'manual' THEN confidence ELSE excluded.confidence END`,
  suppressed: `CASE WHEN excluded.link_source = 'manual' THEN 0 ELSE suppressed END`,
}

const UPSERT_LINK = `
  INSERT INTO commit_ticket_links (id, commit_id, ticket_id, jira_key, link_source, confidence, created_at)
  VALUES (@id, @commitId, @ticketId, @jiraKey, @linkSource, @confidence, @now)
  ON CONFLICT (commit_id, ticket_id) ${updateChanged(MERGED)}`

export function upsertCommitTicketLinks(links: readonly CommitTicketLink[]): void {
  writeTicketLinks(UPSERT_LINK, links)
}

const REMOVE_LINK = `
  UPDATE commit_ticket_links SET link_source = 'manual', confidence = NULL, suppressed = 1
  WHERE commit_id = ? AND ticket_id = ?`

/** The row stays, hidden from every reader: else the next sync would link the two again. */
export function deleteCommitTicketLink(commitId: string, ticketId: string): void {
  statement(REMOVE_LINK).run(commitId, ticketId)
}

const CARRY_LINKS = `
  INSERT INTO commit_ticket_links (id, commit_id, ticket_id, jira_key, link_source, confidence, suppressed, created_at)
  SELECT @to || ':' || id, @to, ticket_id, jira_key, link_source, confidence, suppressed, created_at
  FROM commit_ticket_links WHERE commit_id = @from AND link_source = 'manual'
  ON CONFLICT (commit_id, ticket_id) DO UPDATE SET
    link_source = excluded.link_source, confidence = excluded.confidence, suppressed = excluded.suppressed
  WHERE link_source <> 'manual'`

/** What a person decided about a commit holds for the one that takes its place, unless they decided about that too. */
export function carryManualLinks(from: string, to: string): void {
  statement(CARRY_LINKS).run({ from, to })
}

const LIVE_LINKS = `
  SELECT id, commit_id AS commitId, ticket_id AS ticketId, jira_key AS jiraKey, link_source AS linkSource,
         CAST(nullif(confidence, '') AS REAL) AS confidence
  FROM commit_ticket_links WHERE commit_id = ? AND suppressed = 0`

export function listCommitTicketLinksForCommit(commitId: string): CommitTicketLink[] {
  return statement<CommitTicketLink>(LIVE_LINKS).all(commitId).map(withoutNulls)
}

const COMMITS_OF_TICKET = `
  ${SELECT_COMMITS}
  WHERE id IN (SELECT commit_id FROM commit_ticket_links WHERE ticket_id = ? AND suppressed = 0) AND uncounted = 0
  ORDER BY ${NEWEST_COMMIT_FIRST}`

/** Newest first. */
export function listCommitsForTicketFromDb(ticketId: string): GitCommitRecord[] {
  return statement<CommitRow>(COMMITS_OF_TICKET).all(ticketId).map(rowToGitCommit)
}

/**
 * A link to a ticket that is no longer stored doesn't count: its site was disconnected, and the commit is free for
 * another site's tickets.
 */
const UNLINKED_COMMITS = `
  SELECT committed_at, rowid, id, title, message FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @last AND (committed_at > @last OR rowid > @row)
    AND (committed_at >= @allSince OR NOT EXISTS (
      SELECT 1 FROM commit_ticket_links AS link JOIN tickets ON tickets.id = link.ticket_id
      WHERE link.commit_id = git_commits.id))
  ORDER BY committed_at, rowid LIMIT @limit`

/**
 * Hands over the commits that have no link to a ticket, oldest first. From `allSince` on, it hands over all of them. A
 * link that a person removed counts as a link.
 */
export function readUnlinkedGitCommits(
  connectionId: string,
  allSince: string,
  take: (commit: Pick<GitCommit, 'id' | 'title' | 'message'>) => void,
): Promise<void> {
  return readInTurns<[committedAt: string, row: number, id: string, title: string, message: string]>(
    UNLINKED_COMMITS,
    { connectionId, allSince, last: '' },
    ([_committedAt, _row, id, title, message]) => take({ id, title, message }),
  )
}

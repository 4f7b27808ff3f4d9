/*
 * Stores GitLab merge requests and reads them back by ticket, by connection, by search text or as
 * a count. Writes go through one upsert keyed by project and iid. The reads that return requests
 * share one column list, whose aliases give rows the field names of MergeRequest, and pass each
 * row through withoutNulls. The two commit shas are stored but left out of that list, so no read
 * here returns them; countMergesOnce compares them in SQL.
 */
import type { MergeRequest } from '../../../shared/gitlab/mergeRequests'
import { statement, writeAll } from '../database'
import { containsPattern } from '../searchTerms'
import { asBrought, updateChanged } from '../updateChanged'
import { withoutNulls } from '../withoutNulls'

/** A merge request with what the page isn't told of it. */
export interface MergeRequestRecord extends MergeRequest {
  /** The last commit of its branch. */
  sha?: string
  /** The one commit that took the place of its branch's when it was merged. */
  squashCommitSha?: string
}

/**
 * The id isn't listed, because mr_ticket_links refers to a request by it. The connection, project,
 * iid and creation time aren't listed either.
 */
const TAKEN_OVER = asBrought(
  'title',
  'description',
  'state',
  'source_branch',
  'target_branch',
  'author_name',
  'author_username',
  'merged_at',
  'updated_at',
  'web_url',
  'sha',
  'squash_commit_sha',
)

const UPSERT_MERGE_REQUEST = `
  INSERT INTO gitlab_merge_requests (id, connection_id, project_id, iid, title, description, state, source_branch,
                                     target_branch, author_name, author_username, merged_at, created_at,
                                     updated_at, web_url, sha, squash_commit_sha)
  VALUES (@id, @connectionId, @projectId, @iid, @title, @description, @state, @sourceBranch, @targetBranch,
          @authorName, @authorUsername, @mergedAt, @createdAt, @updatedAt, @webUrl, @sha, @squashCommitSha)
  ON CONFLICT (project_id, iid) ${updateChanged(TAKEN_OVER)}`

export function upsertGitLabMergeRequests(
  connectionId: string,
  mergeRequests: readonly MergeRequestRecord[],
): void {
  // better-sqlite3 throws when a named parameter has no property in the object, so optional fields
  // become null. The connectionId follows the spread, so the argument wins over a property of that
  // name.
  writeAll(
    UPSERT_MERGE_REQUEST,
    mergeRequests.map(mergeRequest => ({
      ...mergeRequest,
      connectionId,
      authorName: mergeRequest.authorName ?? null,
      authorUsername: mergeRequest.authorUsername ?? null,
      mergedAt: mergeRequest.mergedAt ?? null,
      sha: mergeRequest.sha ?? null,
      squashCommitSha: mergeRequest.squashCommitSha ?? null,
    })),
  )
}

/** Each column is named with its table, for reads that join another one. */
const MR_COLUMNS = `
  mr.id, mr.project_id AS projectId, mr.iid, mr.title, mr.description, mr.state,
  mr.source_branch AS sourceBranch, mr.target_branch AS targetBranch, mr.author_name AS authorName,
  mr.author_username AS authorUsername, mr.merged_at AS mergedAt, mr.created_at AS createdAt,
  mr.updated_at AS updatedAt, mr.web_url AS webUrl`

const MR_SELECT = `SELECT ${MR_COLUMNS} FROM gitlab_merge_requests AS mr`

/** Newest update first. */
export function listMergeRequestsForTicketFromDb(ticketId: string): MergeRequest[] {
  return statement<MergeRequest>(`
    ${MR_SELECT} JOIN mr_ticket_links ON merge_request_id = mr.id
    WHERE ticket_id = ? ORDER BY mr.updated_at DESC`)
    .all(ticketId)
    .map(withoutNulls)
}

/**
 * The ids arrive as one JSON text, so the statement stays the same for any number of them, and a
 * repeated id adds no rows. A request linked to two tickets gives two rows.
 */
const OF_TICKETS = `
  SELECT ticket_id AS ticketId, ${MR_COLUMNS}
  FROM mr_ticket_links JOIN gitlab_merge_requests AS mr ON mr.id = merge_request_id
  WHERE ticket_id IN (SELECT value FROM json_each(?)) AND mr.updated_at >= ?
  ORDER BY mr.updated_at DESC`

/** The merge requests of each ticket, newest update first. With `updatedSince`, only those updated since then. */
export function listMergeRequestsOfTickets(
  ticketIds: readonly string[],
  updatedSince = '',
): Map<string, MergeRequest[]> {
  const byTicket = new Map<string, MergeRequest[]>()
  const rows = statement<MergeRequest & { ticketId: string }>(OF_TICKETS).all(
    JSON.stringify(ticketIds),
    updatedSince,
  )
  // Taking ticketId out leaves a plain merge request. Rows for A with request 9, B with 9 and A
  // with 4 become A: 9, 4 and B: 9, so each list keeps the order of the query. A ticket without
  // matching requests gets no entry.
  for (const { ticketId, ...mergeRequest } of rows) {
    const listed = byTicket.get(ticketId) ?? []
    byTicket.set(ticketId, listed)
    listed.push(withoutNulls(mergeRequest))
  }
  return byTicket
}

/**
 * The join with tickets means that a link to a ticket that isn't stored doesn't count as one. A
 * ticket that is only marked by deleted_at still has its row, so its link counts.
 */
const UNLINKED = `
  ${MR_SELECT}
  WHERE connection_id = ? AND NOT EXISTS (
    SELECT 1 FROM mr_ticket_links AS link JOIN tickets ON tickets.id = link.ticket_id
    WHERE link.merge_request_id = mr.id)
  ORDER BY mr.updated_at DESC LIMIT ?`

export function listUnlinkedMergeRequestsFromDb(connectionId: string, limit: number): MergeRequest[] {
  return statement<MergeRequest>(UNLINKED).all(connectionId, limit).map(withoutNulls)
}

interface SearchOptions {
  state?: MergeRequest['state']
  limit?: number
}

/**
 * A null state switches that condition off. The brackets around the LIKE conditions keep the
 * connection and state binding for all three.
 */
const CONTAINING = `
  ${MR_SELECT}
  WHERE connection_id = @connectionId AND (@state IS NULL OR state = @state)
        AND (title LIKE @pattern OR description LIKE @pattern OR source_branch LIKE @pattern)
  ORDER BY mr.updated_at DESC LIMIT @limit`

/** Newest update first; an empty query finds them all. */
export function searchMergeRequestsFromDb(
  connectionId: string,
  query: string,
  { state, limit = 25 }: SearchOptions = {},
): MergeRequest[] {
  return statement<MergeRequest>(CONTAINING)
    .all({ connectionId, pattern: containsPattern(query), state: state ?? null, limit })
    .map(withoutNulls)
}

/**
 * Times are compared as text: an until of 2025-03-31 leaves out 2025-03-31T09:00:00.000Z, which
 * sorts after it. Once either bound is given, a request without merged_at drops out.
 */
const COUNT_MERGED = `
  SELECT count(*) FROM gitlab_merge_requests
  WHERE connection_id = @connectionId AND state = 'merged'
        AND author_username IN (SELECT value FROM json_each(@usernames))
        AND (@since IS NULL OR merged_at >= @since) AND (@until IS NULL OR merged_at <= @until)`

export function countMergedMergeRequestsForUsernames(
  connectionId: string,
  usernames: readonly string[],
  since?: string,
  until?: string,
): number {
  const values = {
    connectionId,
    usernames: JSON.stringify(usernames),
    since: since ?? null,
    until: until ?? null,
  }
  // A count without GROUP BY gives one row even when nothing matches, so get returns 0 and not
  // undefined.
  return statement<number>(COUNT_MERGED).pluck().get(values)!
}

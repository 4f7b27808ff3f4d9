/*
 * Collects what happened in Jira projects and their code since a given time: tickets of certain
 * people, status changes, comments and commits. Status changes and commits are read in portions
 * from the oldest on and turned round at the end; the other queries run in one go. Commits take
 * two steps: `readSignedCommits` yields only ids and authors, and `listCommitsById` loads full
 * records for chosen ids. Lists of ids go into SQL as one JSON text, so that a statement's text
 * stays the same whatever their number.
 */
import type { TeamCommentActivity, TeamStatusChange } from '../../../shared/insights/teamActivity'
import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'
import { type CommitRow, type GitCommitRecord, rowToGitCommit, SELECT_COMMITS } from '../gitlab/commitRecords'
import { type CommentRow, commentMapper } from '../jira/comments'
import { readInTurns } from '../readInTurns'
import { withoutNulls } from '../withoutNulls'

/** One Jira project from a time on. */
export interface ProjectPeriod {
  connectionId: string
  projectId: string
  since: string
}

/**
 * A ticket comes once even if its assignee and its reporter are both among the people, because the
 * two are tested with OR and not joined.
 */
const TICKETS_OF_PEOPLE = `
  SELECT rowid FROM tickets
  WHERE connection_id = @connectionId AND project_id = @projectId AND deleted_at IS NULL
        AND (assignee_id IN (SELECT value FROM json_each(@userIds))
             OR reporter_id IN (SELECT value FROM json_each(@userIds)))
        AND (updated_at >= @since OR created_at >= @since
             OR status_id NOT IN (SELECT id FROM statuses WHERE category = 'done'))
  ORDER BY updated_at DESC`

/**
 * The row ids of tickets that these people are assigned to or reported, newest update first: all open ones, and the
 * finished ones that the period touched.
 */
export function listTicketRowsOfPeople(period: ProjectPeriod, userIds: readonly string[]): number[] {
  return statement<number>(TICKETS_OF_PEOPLE)
    .pluck()
    .all({ ...period, userIds: JSON.stringify(userIds) })
}

/**
 * Time and rowid together mark the place to go on from, as several events can share one time. If a
 * portion ends at rowid 7 and rowid 8 has the same time, the next portion still takes 8; by time
 * alone it would be skipped or 7 read twice. The ORDER BY has to name the same two columns. The
 * category comes from the event itself and not from the joined status.
 */
const STATUS_CHANGES = `
  SELECT event.created_at, event.rowid, event.id, tickets.id, key, title, actor_user_id, display_name,
         from_status_id, source.name, to_status_id, target.name, to_status_category
  FROM ticket_status_events AS event CROSS JOIN tickets ON tickets.id = event.ticket_id
  LEFT JOIN statuses AS source ON source.id = from_status_id
  LEFT JOIN statuses AS target ON target.id = to_status_id
  LEFT JOIN users ON users.id = actor_user_id
  WHERE event.connection_id = @connectionId AND event.created_at >= @last
        AND (event.created_at > @last OR event.rowid > @row)
        AND tickets.project_id = @projectId AND deleted_at IS NULL
  ORDER BY event.created_at, event.rowid LIMIT @limit`

/**
 * Rows arrive as arrays, so the order here, in the SELECT and in the destructuring below must
 * agree. The first two places hold the position for the next portion.
 */
type ChangeRow = [
  createdAt: string,
  row: number,
  id: string,
  ticketId: string,
  ticketKey: string,
  ticketTitle: string,
  actorUserId: string | null,
  actorDisplayName: string | null,
  fromStatusId: string | null,
  fromStatusName: string | null,
  toStatusId: string,
  toStatusName: string | null,
  toStatusCategory: string,
]

/**
 * Typed as plain strings so that `includes` takes any text, while `satisfies` still has the
 * compiler check each entry.
 */
const CATEGORIES: readonly string[] = ['todo', 'in_progress', 'done'] satisfies StatusCategory[]

function isCategory(text: string): text is StatusCategory {
  return CATEGORIES.includes(text)
}

/** The moves of the project's tickets, newest first. */
export async function readStatusChangesOfProject({
  connectionId,
  projectId,
  since,
}: ProjectPeriod): Promise<TeamStatusChange[]> {
  const changes: TeamStatusChange[] = []
  // `since` is the first `last`, so the reading starts at the period's beginning.
  await readInTurns<ChangeRow>(STATUS_CHANGES, { connectionId, projectId, last: since }, row => {
    const [
      createdAt,
      _row,
      id,
      ticketId,
      ticketKey,
      ticketTitle,
      actorUserId,
      actorDisplayName,
      fromStatusId,
      fromStatusName,
      toStatusId,
      toStatusName,
      toStatusCategory,
    ] = row
    // The stored category is free text to the type system; whatever isn't one of the three known
    // ones is passed on as 'other'.
    changes.push(
      withoutNulls({
        id,
        ticketId,
        ticketKey,
        ticketTitle,
        createdAt,
        actorUserId: actorUserId ?? undefined,
        actorDisplayName: actorDisplayName ?? undefined,
        fromStatusId: fromStatusId ?? undefined,
        fromStatusName: fromStatusName ?? undefined,
        toStatusId,
        toStatusName: toStatusName ?? undefined,
        toStatusCategory: isCategory(toStatusCategory) ? toStatusCategory : 'other',
      }),
    )
  })
  // The portions can only go on upwards in time, so newest first is reached by reversing the whole
  // list once it is complete.
  return changes.reverse()
}

/**
 * CROSS JOIN makes SQLite start from the comments and look up the ticket of each, instead of going
 * through the tickets first.
 */
const COMMENTS = `
  SELECT comments.id, tickets.id AS ticketId, key AS ticketKey, title AS ticketTitle, author_id AS authorId,
         body_md AS body, comments.created_at AS createdAt, comments.updated_at AS updatedAt
  FROM comments CROSS JOIN tickets ON tickets.id = comments.ticket_id
  WHERE comments.connection_id = @connectionId AND comments.created_at >= @since
        AND project_id = @projectId AND deleted_at IS NULL
  ORDER BY comments.created_at DESC`

type CommentActivityRow = CommentRow & Omit<TeamCommentActivity, 'comment'>

/** The comments on the project's tickets, newest first. */
export function listCommentsOfProject(period: ProjectPeriod): TeamCommentActivity[] {
  // One mapper serves the whole list. Made anew for each row, it would look up the same author
  // again and again.
  const toComment = commentMapper()
  return statement<CommentActivityRow>(COMMENTS)
    .all(period)
    .map(({ ticketId, ticketKey, ticketTitle, ...comment }) => ({
      ticketId,
      ticketKey,
      ticketTitle,
      comment: toComment(comment),
    }))
}

type Signature = Pick<GitCommitRecord, 'authorName' | 'authorEmail' | 'authorUserId'>

export interface SignedCommit {
  /**
   * Being shared, the author object must not be changed for one commit: the change would show on
   * the others.
   */
  id: string
  /** The same object for all commits that are signed alike. */
  author: Signature
}

/**
 * Pages by time and rowid as the status changes do, so commits of the same second are neither lost
 * nor repeated between portions.
 */
const SIGNED_COMMITS = `
  SELECT committed_at, rowid, id, author_name, author_email, author_user_id FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @last AND (committed_at > @last OR rowid > @row)
        AND uncounted = 0 AND project_id IN (SELECT value FROM json_each(@projectIds))
  ORDER BY committed_at, rowid LIMIT @limit`

type SignedRow = [
  committedAt: string,
  row: number,
  id: string,
  authorName: string,
  authorEmail: string | null,
  authorUserId: string | null,
]

/** The ids and authors of these projects' commits, newest first. `listCommitsById` reads the team's own as a whole. */
export async function readSignedCommits(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
): Promise<SignedCommit[]> {
  const authors = new Map<string, Signature>()
  const commits: SignedCommit[] = []
  const values = { connectionId, projectIds: JSON.stringify(projectIds), last: since }
  await readInTurns<SignedRow>(SIGNED_COMMITS, values, row => {
    const [_committedAt, _row, id, authorName, authorEmail, authorUserId] = row
    // The line breaks keep the parts apart: without them, 'ab' with 'c' would give the same text
    // as 'a' with 'bc'. A thousand commits with three different signatures end up with three
    // author objects.
    const signature = `${authorName}\n${authorEmail}\n${authorUserId}`
    let author = authors.get(signature)
    if (!author) {
      author = {
        authorName,
        authorEmail: authorEmail ?? undefined,
        authorUserId: authorUserId ?? undefined,
      }
      authors.set(signature, author)
    }
    commits.push({ id, author })
  })
  return commits.reverse()
}

/**
 * The order of the records isn't that of the ids, for the query sets none. An id that isn't stored
 * yields no record.
 */
export function listCommitsById(ids: readonly string[]): GitCommitRecord[] {
  return statement<CommitRow>(`${SELECT_COMMITS} WHERE id IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(ids))
    .map(rowToGitCommit)
}

/**
 * Sorting all links by key is enough to have the keys of each commit sorted too.
 */
const LINKED_KEYS = `
  SELECT commit_id, jira_key FROM commit_ticket_links
  WHERE commit_id IN (SELECT value FROM json_each(?)) AND suppressed = 0 ORDER BY jira_key`

/** The keys of the tickets that each commit is linked to, in alphabetical order. */
export function listLinkedJiraKeys(commitIds: readonly string[]): Map<string, string[]> {
  const keys = new Map<string, string[]>()
  const links = statement<[commitId: string, key: string]>(LINKED_KEYS).raw().all(JSON.stringify(commitIds))
  // The rows (c2, OPS-1), (c1, PAY-1), (c2, PAY-1) give c2 both keys and c1 only PAY-1. A commit
  // without links has no entry at all.
  for (const [commitId, key] of links) keys.set(commitId, [...(keys.get(commitId) ?? []), key])
  return keys
}

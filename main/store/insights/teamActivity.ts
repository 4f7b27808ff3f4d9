import type { TeamCommentActivity, TeamStatusChange } from '../../../shared/insights/teamActivity'
import type { StatusCategory } from '../../../shared/jira/jiraTickets'
import { statement } from '../database'
import { type CommitRow, type GitCommitRecord, rowToGitCommit, SELECT_COMMITS } from '../gitlab/commitRecords'
import { type CommentRow, commentMapper } from '../jira/comments'
import { readInTurns } from '../readInTurns'
import { withoutNulls } from '../withoutNulls'

/** What happened in one Jira project since a time. */
export interface ProjectPeriod {
  connectionId: string
  projectId: string
  since: string
}

const TICKETS_OF_PEOPLE = `
  SELECT rowid FROM tickets
  WHERE connection_id = @connectionId AND project_id = @projectId AND deleted_at IS NULL
        AND (assignee_id IN (SELECT value FROM json_each(@userIds))
             OR reporter_id IN (SELECT value FROM json_each(@userIds)))
        AND (updated_at >= @since OR created_at >= @since
             OR status_id NOT IN (SELECT id FROM statuses WHERE category = 'done'))
  ORDER BY updated_at DESC`

/** Row ids, newest update first, of what these people have or reported: open tickets, and others of the period. */
export function listTicketRowsOfPeople(period: ProjectPeriod, userIds: readonly string[]): number[] {
  return statement<number>(TICKETS_OF_PEOPLE)
    .pluck()
    .all({ ...period, userIds: JSON.stringify(userIds) })
}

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
  toStatusCategory: StatusCategory,
]

const CATEGORIES: readonly string[] = ['todo', 'in_progress', 'done'] satisfies StatusCategory[]

/** Newest first. */
export async function readStatusChangesOfProject({
  connectionId,
  projectId,
  since,
}: ProjectPeriod): Promise<TeamStatusChange[]> {
  const changes: TeamStatusChange[] = []
  await readInTurns<ChangeRow>(STATUS_CHANGES, { connectionId, projectId, last: since }, row => {
    const [createdAt, , id, ticketId, ticketKey, ticketTitle, actorUserId, actorDisplayName] = row
    const [fromStatusId, fromStatusName, toStatusId, toStatusName, category] = row.slice(8) as string[]
    changes.push(
      withoutNulls({
        ...{ id, ticketId, ticketKey, ticketTitle, createdAt },
        actorUserId: actorUserId ?? undefined,
        actorDisplayName: actorDisplayName ?? undefined,
        ...{ fromStatusId, fromStatusName, toStatusId: toStatusId!, toStatusName },
        toStatusCategory: CATEGORIES.includes(category!) ? (category as StatusCategory) : 'other',
      }),
    )
  })
  return changes.reverse()
}

const COMMENTS = `
  SELECT comments.id, tickets.id AS ticketId, key AS ticketKey, title AS ticketTitle, author_id AS authorId,
         body_md AS body, comments.created_at AS createdAt, comments.updated_at AS updatedAt
  FROM comments CROSS JOIN tickets ON tickets.id = comments.ticket_id
  WHERE comments.connection_id = @connectionId AND comments.created_at >= @since
        AND project_id = @projectId AND deleted_at IS NULL
  ORDER BY comments.created_at DESC`

type CommentActivityRow = CommentRow & Omit<TeamCommentActivity, 'comment'>

/** Newest first. */
export function listCommentsOfProject(period: ProjectPeriod): TeamCommentActivity[] {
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
  id: string
  /** The same object for all commits that are signed alike. */
  author: Signature
}

const SIGNED_COMMITS = `
  SELECT committed_at, rowid, id, author_name, author_email, author_user_id FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @last AND (committed_at > @last OR rowid > @row)
        AND uncounted = 0 AND project_id IN (SELECT value FROM json_each(@projectIds))
  ORDER BY committed_at, rowid LIMIT @limit`

type SignedRow = [string, number, id: string, name: string, email: string | null, userId: string | null]

/** Newest first, with no more than it takes to know whose they are. */
export async function readSignedCommits(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
): Promise<SignedCommit[]> {
  const authors = new Map<string, Signature>()
  const commits: SignedCommit[] = []
  const values = { connectionId, projectIds: JSON.stringify(projectIds), last: since }
  await readInTurns<SignedRow>(SIGNED_COMMITS, values, ([, , id, authorName, email, userId]) => {
    const signature = `${authorName}\n${email}\n${userId}`
    let author = authors.get(signature)
    if (!author) {
      author = { authorName, authorEmail: email ?? undefined, authorUserId: userId ?? undefined }
      authors.set(signature, author)
    }
    commits.push({ id, author })
  })
  return commits.reverse()
}

export function listCommitsById(ids: readonly string[]): GitCommitRecord[] {
  return statement<CommitRow>(`${SELECT_COMMITS} WHERE id IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(ids))
    .map(rowToGitCommit)
}

const LINKED_KEYS = `
  SELECT commit_id, jira_key FROM commit_ticket_links
  WHERE commit_id IN (SELECT value FROM json_each(?)) AND suppressed = 0 ORDER BY jira_key`

/** The keys of the tickets that each commit is linked to, in alphabetical order. */
export function listLinkedJiraKeys(commitIds: readonly string[]): Map<string, string[]> {
  const keys = new Map<string, string[]>()
  const links = statement<[commitId: string, key: string]>(LINKED_KEYS).raw().all(JSON.stringify(commitIds))
  for (const [commitId, key] of links) keys.set(commitId, [...(keys.get(commitId) ?? []), key])
  return keys
}

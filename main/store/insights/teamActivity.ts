import type { Comment, StatusCategory } from '../../../shared/jiraTickets'
import type { TeamCommentActivity, TeamStatusChange } from '../../../shared/teamActivity'
import { statement } from '../database'
import { type CommitRow, type GitCommitRecord, rowToGitCommit, SELECT_COMMITS } from '../gitlab/commitRecords'
import { getUserFromDb } from '../jira/jiraUsers'
import { lookUpOnce } from '../lookUpOnce'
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
  SELECT event.id, tickets.id AS ticketId, key AS ticketKey, title AS ticketTitle,
         actor_user_id AS actorUserId, display_name AS actorDisplayName,
         from_status_id AS fromStatusId, source.name AS fromStatusName,
         to_status_id AS toStatusId, target.name AS toStatusName, to_status_category AS toStatusCategory,
         event.created_at AS createdAt
  FROM ticket_status_events AS event CROSS JOIN tickets ON tickets.id = event.ticket_id
  LEFT JOIN statuses AS source ON source.id = from_status_id
  LEFT JOIN statuses AS target ON target.id = to_status_id
  LEFT JOIN users ON users.id = actor_user_id
  WHERE event.connection_id = @connectionId AND event.created_at >= @since
        AND tickets.project_id = @projectId AND deleted_at IS NULL
  ORDER BY event.created_at DESC, item_index DESC`

const CATEGORIES: readonly string[] = ['todo', 'in_progress', 'done'] satisfies StatusCategory[]

/** Newest first. */
export function listStatusChangesOfProject(period: ProjectPeriod): TeamStatusChange[] {
  return statement<TeamStatusChange>(STATUS_CHANGES)
    .all(period)
    .map(row => ({
      ...withoutNulls(row),
      toStatusCategory: CATEGORIES.includes(row.toStatusCategory) ? row.toStatusCategory : 'other',
    }))
}

const COMMENTS = `
  SELECT comments.id, tickets.id AS ticketId, key AS ticketKey, title AS ticketTitle, author_id AS authorId,
         body_md AS body, comments.created_at AS createdAt, comments.updated_at AS updatedAt
  FROM comments CROSS JOIN tickets ON tickets.id = comments.ticket_id
  WHERE comments.connection_id = @connectionId AND comments.created_at >= @since
        AND project_id = @projectId AND deleted_at IS NULL
  ORDER BY comments.created_at DESC`

interface CommentRow extends Omit<TeamCommentActivity, 'comment'> {
  id: string
  authorId: string
  body: string
  createdAt: string
  updatedAt: string | null
}

/** Newest first. */
export function listCommentsOfProject(period: ProjectPeriod): TeamCommentActivity[] {
  const author = lookUpOnce(getUserFromDb)
  return statement<CommentRow>(COMMENTS)
    .all(period)
    .map(({ ticketId, ticketKey, ticketTitle, id, authorId, body, createdAt, updatedAt }) => {
      const comment: Comment = {
        id,
        author: author(authorId),
        body: { format: 'markdown', body },
        createdAt,
        ...(updatedAt && { updatedAt }),
      }
      return { ticketId, ticketKey, ticketTitle, comment }
    })
}

export interface SignedCommit {
  row: number
  authorName: string
  authorEmail?: string
  authorUserId?: string
}

const SIGNED_COMMITS = `
  SELECT rowid AS row, author_name AS authorName, author_email AS authorEmail, author_user_id AS authorUserId
  FROM git_commits
  WHERE connection_id = @connectionId AND committed_at >= @since
        AND project_id IN (SELECT value FROM json_each(@projectIds))
  ORDER BY committed_at DESC`

/** Newest first, with no more than it takes to know whose they are. */
export function listSignedCommits(
  connectionId: string,
  projectIds: readonly string[],
  since: string,
): SignedCommit[] {
  return statement<SignedCommit>(SIGNED_COMMITS)
    .all({ connectionId, projectIds: JSON.stringify(projectIds), since })
    .map(withoutNulls)
}

const LISTED_COMMITS = `
  ${SELECT_COMMITS} JOIN (SELECT value AS listed, key AS place FROM json_each(?)) ON git_commits.rowid = listed
  ORDER BY place`

export function listCommitsByRow(rows: readonly number[]): GitCommitRecord[] {
  return statement<CommitRow>(LISTED_COMMITS).all(JSON.stringify(rows)).map(rowToGitCommit)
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

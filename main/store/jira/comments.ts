/*
 * Stores Jira comments and turns their rows back into `Comment` objects. Writes go through
 * `writeAll`; reading joins no users but has `commentMapper` fetch each author, also for other
 * modules that select the columns of `CommentRow`.
 */
import type { Comment } from '../../../shared/jira/jiraTickets'
import { statement, writeAll } from '../database'
import { lookUpOnce } from '../lookUpOnce'
import { getUserFromDb } from './jiraUsers'

/**
 * The comment's id serves as its external id as well, and a conflict on that one within the
 * connection turns the insert into an update.
 */
const UPSERT_COMMENT = `
  INSERT INTO comments (id, connection_id, ticket_id, provider_id, external_id, author_id, body_md, created_at,
                        updated_at)
  VALUES (@id, @connectionId, @ticketId, 'jira', @id, @authorId, @body, @createdAt, @updatedAt)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    author_id = excluded.author_id, body_md = excluded.body_md, created_at = excluded.created_at,
    updated_at = excluded.updated_at`

/** A comment that is already stored stays on its ticket. */
export function upsertComments(connectionId: string, ticketId: string, comments: readonly Comment[]): void {
  // An absent `updatedAt` is written as NULL, so it also clears a time stored earlier.
  writeAll(
    UPSERT_COMMENT,
    comments.map(({ id, author, body: { body }, createdAt, updatedAt = null }) => ({
      id,
      connectionId,
      ticketId,
      authorId: author.id,
      body,
      createdAt,
      updatedAt,
    })),
  )
}

export function listCommentIds(ticketId: string): string[] {
  return statement<string>('SELECT id FROM comments WHERE ticket_id = ?').pluck().all(ticketId)
}

export function deleteComments(ids: readonly string[]): void {
  writeAll('DELETE FROM comments WHERE id = ?', ids)
}

export interface CommentRow {
  id: string
  authorId: string
  body: string
  createdAt: string
  updatedAt: string | null
}

/** Makes the mapper for one list of comments, in which it looks up every author once. */
export function commentMapper(): (row: CommentRow) => Comment {
  // What is looked up lives as long as the mapper, so a new list should get a new one to see
  // changed users.
  const author = lookUpOnce(getUserFromDb)
  // The spread leaves the `updatedAt` key out altogether when the column is NULL.
  return ({ id, authorId, body, createdAt, updatedAt }) => ({
    id,
    author: author(authorId),
    body: { format: 'markdown', body },
    createdAt,
    ...(updatedAt && { updatedAt }),
  })
}

const LIST_COMMENTS = `
  SELECT id, author_id AS authorId, body_md AS body, created_at AS createdAt, updated_at AS updatedAt
  FROM comments WHERE ticket_id = ? ORDER BY created_at`

/** Oldest first, those of a deleted ticket too. */
export function listCommentsFromDb(ticketId: string): Comment[] {
  return statement<CommentRow>(LIST_COMMENTS).all(ticketId).map(commentMapper())
}

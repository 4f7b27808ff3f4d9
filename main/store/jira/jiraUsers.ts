/*
 * Caches the people of a Jira connection in the users table and reads them back with NULL columns
 * left out. A lookup comes in two kinds: findUserFromDb returns undefined for an unknown id, and
 * getUserFromDb puts a placeholder with that id in its place.
 */
import type { Person } from '../../../shared/jira/jiraTickets'
import { statement, writeAll } from '../database'
import { withoutNulls } from '../withoutNulls'

/**
 * Both id and external_id get the same value. On a conflict the email and the avatar are taken
 * over even when they are NULL, so a person reported without an email loses the stored one.
 */
const UPSERT_USER = `
  INSERT INTO users (id, connection_id, provider_id, external_id, display_name, email, avatar_url)
  VALUES (@id, @connectionId, 'jira', @id, @displayName, @email, @avatarUrl)
  ON CONFLICT (connection_id, external_id) DO UPDATE SET
    display_name = excluded.display_name, email = excluded.email, avatar_url = excluded.avatar_url`

export function upsertUsers(connectionId: string, users: readonly Person[]): void {
  writeAll(
    UPSERT_USER,
    users.map(({ id, displayName, email = null, avatarUrl = null }) => ({
      id,
      connectionId,
      displayName,
      email,
      avatarUrl,
    })),
  )
}

export function findUserFromDb(userId: string): Person | undefined {
  const row = statement<Person>(`
    SELECT id, display_name AS displayName, email, avatar_url AS avatarUrl FROM users WHERE id = ?`).get(
    userId,
  )
  return row && withoutNulls(row)
}

/** "Unknown" when the user isn't cached. */
export function getUserFromDb(userId: string): Person {
  return findUserFromDb(userId) ?? { id: userId, displayName: 'Unknown' }
}

/** The Jira users among whom GitLab's people may be found. */
export function listJiraUsersFromDb(connectionId: string): Person[] {
  return statement<Person>(`
    SELECT id, display_name AS displayName, email, avatar_url AS avatarUrl
    FROM users WHERE connection_id = ? ORDER BY display_name`)
    .all(connectionId)
    .map(withoutNulls)
}

/*
 * Stores the GitLab users of a connection and lists them by display name. Ids arrive in several
 * forms, bare or with a prefix, and are cut down to one external id, by which a user is recognised
 * when stored again.
 */
import { statement, writeAll } from '../database'
import { asBrought, updateChanged } from '../updateChanged'
import { withoutNulls } from '../withoutNulls'
import { gitlabUserId } from './recordIds'

export interface GitLabUser {
  id: string
  displayName: string
  /** The login name; the store puts the display name in its place where there is none. */
  username?: string
  email?: string
  avatarUrl?: string
  providerId: 'gitlab'
}

/** GitLab tells no member's address. One that was found once stays: it leads to the commits signed with it. */
const MERGED = {
  ...asBrought('username', 'display_name', 'avatar_url'),
  email: 'coalesce(excluded.email, email)',
}

/**
 * On a conflict the row keeps the `id` it was first stored with, as `MERGED` doesn't name it.
 */
const UPSERT_USER = `
  INSERT INTO gitlab_users (id, connection_id, provider_id, external_id, username, display_name, email, avatar_url)
  VALUES (@id, @connectionId, 'gitlab', @externalId, @username, @displayName, @email, @avatarUrl)
  ON CONFLICT (connection_id, external_id) ${updateChanged(MERGED)}`

const KIND = ':gitlab-user:'

export function upsertGitLabUsers(connectionId: string, users: readonly GitLabUser[]): void {
  writeAll(
    UPSERT_USER,
    users.map(({ id, displayName, username, email, avatarUrl }) => {
      // Takes what follows the first marker: 'old:gitlab-user:7' gives '7', and a bare '7' stays
      // as it is. Without this the two would be stored as different people.
      const externalId = id.includes(KIND) ? id.slice(id.indexOf(KIND) + KIND.length) : id
      return {
        id: id.startsWith(connectionId) ? id : gitlabUserId(connectionId, externalId),
        connectionId,
        externalId,
        username: username ?? displayName,
        displayName,
        email: email ?? null,
        avatarUrl: avatarUrl ?? null,
      }
    }),
  )
}

export function listGitLabUsersFromDb(connectionId: string): GitLabUser[] {
  // `withoutNulls` leaves out the members that have no value, and the provider is added here
  // because the query doesn't select it.
  return statement<Omit<GitLabUser, 'providerId'>>(`
    SELECT id, display_name AS displayName, username, email, avatar_url AS avatarUrl
    FROM gitlab_users WHERE connection_id = ? ORDER BY display_name`)
    .all(connectionId)
    .map(row => ({ ...withoutNulls(row), providerId: 'gitlab' }))
}

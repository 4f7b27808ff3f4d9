/*
 * Keeps the links between Jira users and GitLab users for a pair of connections. A link is written
 * only after both connections prove to be in the active workspace and no other Jira user of that
 * connection holds the GitLab user. A Jira user has at most one link for each pair of connections,
 * so linking again replaces the GitLab user in the same row.
 */
import { randomUUID } from 'node:crypto'
import type { IdentityLink } from '../../../shared/gitlab/identityLinks'
import { getConnectionQuartzmillWorkspaceIdFromDb } from '../connections/connections'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'
import { getActiveWorkspaceId } from '../workspaces/activeWorkspace'

export interface IdentityLinkInput extends Omit<IdentityLink, 'id'> {
  jiraConnectionId: string
  gitlabConnectionId: string
}

/**
 * Confidence is handed over as text when a link is stored, so it is cast back to a number here.
 */
const LINKS_OF_CONNECTIONS = `
  SELECT id, jira_user_id AS jiraUserId, gitlab_user_id AS gitlabUserId, link_source AS linkSource,
         CAST(nullif(confidence, '') AS REAL) AS confidence
  FROM identity_links WHERE jira_connection_id = ? AND gitlab_connection_id = ?`

export function listIdentityLinksFromDb(
  jiraConnectionId: string,
  gitlabConnectionId: string,
): IdentityLink[] {
  return statement<IdentityLink>(LINKS_OF_CONNECTIONS)
    .all(jiraConnectionId, gitlabConnectionId)
    .map(withoutNulls)
}

/** Both connections have to be the active workspace's: people of different clients are never linked. */
export function resolveIdentityLinkWorkspaceId(jiraConnectionId: string, gitlabConnectionId: string): string {
  const workspaceId = getConnectionQuartzmillWorkspaceIdFromDb(jiraConnectionId)
  const gitlabWorkspaceId = getConnectionQuartzmillWorkspaceIdFromDb(gitlabConnectionId)
  // This has to come before the comparison, or two unknown connections would pass as being in the
  // same workspace.
  if (!workspaceId || !gitlabWorkspaceId) throw new Error('Connection not found.')
  if (workspaceId !== gitlabWorkspaceId) throw new Error('Cannot link users across workspaces.')
  if (workspaceId !== getActiveWorkspaceId())
    throw new Error('Connections must belong to the active workspace.')
  return workspaceId
}

/**
 * A conflict keeps the row's `id` and `created_at`. `RETURNING id` therefore gives the id of the
 * row that is stored, which needn't be the new one that was passed in.
 */
const UPSERT_LINK = `
  INSERT INTO identity_links (id, quartzmill_workspace_id, jira_connection_id, jira_user_id, gitlab_connection_id,
                              gitlab_user_id, link_source, confidence, created_at, updated_at)
  VALUES (@id, @workspaceId, @jiraConnectionId, @jiraUserId, @gitlabConnectionId, @gitlabUserId, @linkSource,
          @confidence, @now, @now)
  ON CONFLICT (jira_connection_id, jira_user_id, gitlab_connection_id) DO UPDATE SET
    gitlab_user_id = excluded.gitlab_user_id, link_source = excluded.link_source,
    confidence = excluded.confidence, updated_at = excluded.updated_at
  RETURNING id`

/**
 * The Jira user being linked is left out, so storing the same pair again is no clash. The left
 * join and the fallback name make sure that a holder who isn't in `users` still yields a text, as
 * the caller takes no value to mean that nobody holds the link.
 */
const OTHER_JIRA_USER = `
  SELECT coalesce(display_name, 'Another Jira user') FROM identity_links LEFT JOIN users ON users.id = jira_user_id
  WHERE gitlab_connection_id = @gitlabConnectionId AND gitlab_user_id = @gitlabUserId
    AND jira_connection_id = @jiraConnectionId AND jira_user_id <> @jiraUserId`

/** Gives the Jira user another GitLab user; fails when that one has a Jira user already. */
export function upsertIdentityLink({
  jiraConnectionId,
  gitlabConnectionId,
  ...link
}: IdentityLinkInput): IdentityLink {
  // Throws before anything is read or written for the link.
  const workspaceId = resolveIdentityLinkWorkspaceId(jiraConnectionId, gitlabConnectionId)
  const { jiraUserId, gitlabUserId } = link
  const people = { jiraConnectionId, gitlabConnectionId, jiraUserId, gitlabUserId }
  const holder = statement<string>(OTHER_JIRA_USER).pluck().get(people)
  if (holder) throw new Error(`${holder} is linked to this GitLab user already. Unlink them first.`)
  const row = statement<{ id: string }>(UPSERT_LINK).get({
    ...link,
    id: randomUUID(),
    workspaceId,
    jiraConnectionId,
    gitlabConnectionId,
    confidence: link.confidence === undefined ? null : String(link.confidence),
    now: new Date().toISOString(),
  })
  // Uses the id from the database, so a Jira user who is given another GitLab user keeps the
  // link's old id.
  return { id: row!.id, ...link }
}

/**
 * An unknown id deletes nothing and raises no error.
 */
export function deleteIdentityLink(id: string): void {
  statement('DELETE FROM identity_links WHERE id = ?').run(id)
}

/**
 * `OR IGNORE` skips a row whose change would break a unique constraint, so that row keeps its old
 * GitLab user while the others move.
 */
const MOVE_LINKS = `
  UPDATE OR IGNORE identity_links SET gitlab_user_id = @to, updated_at = @now
  WHERE gitlab_connection_id = @gitlabConnectionId AND gitlab_user_id = @from`

/**
 * Gives the links of one GitLab user to another who turns out to be the same person. Links that the other has already
 * stay.
 */
export function moveIdentityLinks(gitlabConnectionId: string, from: string, to: string): void {
  // Covers links from every Jira connection to this GitLab connection, as the condition names no
  // Jira side.
  statement(MOVE_LINKS).run({ gitlabConnectionId, from, to, now: new Date().toISOString() })
}

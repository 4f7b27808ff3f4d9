/*
 * Applies an identity link from the cloud to the local table, or removes it when it comes without
 * data. The owner is checked first, so a refused link changes nothing. Before a link is written,
 * other links of the same people in the workspace are removed together with their sync
 * bookkeeping.
 */
import type { z } from 'zod'
import type { identityData } from '../../../shared/cloud/cloudSetupChanges'
import { statement } from '../database'
import { deleteIdentityLink } from '../gitlab/identityLinks'
import { providerIdOf } from './mirroredIds'
import { settleSetupOperations } from './setupOperations'
import { dropSetupRevision, type SetupEntity } from './setupRevisions'

/** A link stays with the connections that it has here. */
const UPSERT_LINK = `
  INSERT INTO identity_links (id, quartzmill_workspace_id, jira_connection_id, jira_user_id, gitlab_connection_id,
                              gitlab_user_id, link_source, confidence, created_at, updated_at)
  VALUES (@id, @workspaceId, @jiraConnectionRef, @jiraUserRef, @gitlabConnectionRef, @gitlabUserRef, @linkSource,
          @confidence, @now, @now)
  ON CONFLICT (id) DO UPDATE SET
    quartzmill_workspace_id = excluded.quartzmill_workspace_id, jira_user_id = excluded.jira_user_id,
    gitlab_user_id = excluded.gitlab_user_id, link_source = excluded.link_source, confidence = excluded.confidence,
    updated_at = excluded.updated_at`

/**
 * A link whose workspace no longer exists yields no owner, so it can be taken over; the upsert
 * then moves it to the new workspace.
 */
const OWNER = `
  SELECT quartzmill_workspace_id FROM identity_links
  WHERE id = ? AND quartzmill_workspace_id IN (SELECT id FROM quartzmill_workspaces)`

/** Without data, the people are no longer linked. False when another workspace has the link here. */
export function storeIdentityLink(
  workspaceId: string,
  entity: SetupEntity,
  data: z.output<typeof identityData> | null,
): boolean {
  const id = entity.entityId
  const owner = statement(OWNER).pluck().get(id)
  if (owner !== undefined && owner !== workspaceId) return false
  if (!data) {
    deleteIdentityLink(id)
    return true
  }
  makeRoom(workspaceId, entity, data)
  // Kept as text, 0.8 as "0.8"; listLinkRecords casts it back to a number.
  const confidence = data.confidence === null ? null : String(data.confidence)
  statement(UPSERT_LINK).run({ ...data, id, workspaceId, confidence, now: new Date().toISOString() })
  return true
}

interface LinkedPeople {
  id: string
  jiraUserId: string
  gitlabUserId: string
}

/** Nobody is linked twice: another link of either person's gives way. */
function makeRoom(
  workspaceId: string,
  entity: SetupEntity,
  { jiraUserRef, gitlabUserRef }: z.output<typeof identityData>,
): void {
  const links = statement<LinkedPeople>(`
    SELECT id, jira_user_id AS jiraUserId, gitlab_user_id AS gitlabUserId
    FROM identity_links WHERE quartzmill_workspace_id = ?`).all(workspaceId)
  // The incoming refs are provider ids, so stored ids are converted before they are compared. With
  // A–X and B–Y stored, an incoming A–Y removes both. The link's own row is spared, since the
  // upsert updates it.
  const inTheWay = links.filter(
    ({ id, jiraUserId, gitlabUserId }) =>
      id !== entity.entityId &&
      (providerIdOf('jiraUser', jiraUserId) === jiraUserRef ||
        providerIdOf('gitlabUser', gitlabUserId) === gitlabUserRef),
  )
  for (const link of inTheWay) {
    const earlier = { ...entity, entityId: link.id }
    deleteIdentityLink(link.id)
    // The cloud goes on having it: nobody unlinked these people.
    dropSetupRevision(earlier)
    // A change of the removed link that is still pending or in conflict is superseded, so it is
    // neither sent nor asked about.
    settleSetupOperations(earlier)
  }
}

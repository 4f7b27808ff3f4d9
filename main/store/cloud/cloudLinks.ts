import { statement } from '../database'
import type { SetupEntity } from './setupRevisions'

const OWNER = `
  SELECT quartzmill_workspace_id FROM identity_links
  WHERE id = ? AND quartzmill_workspace_id IN (SELECT id FROM quartzmill_workspaces)`

/** False when another workspace has the link here, which keeps it. */
export function mayHaveLink(workspaceId: string, id: string): boolean {
  const owner = statement(OWNER).pluck().get(id)
  return owner === undefined || owner === workspaceId
}

/** What the cloud has of a link, and since which change. */
export interface CloudLink {
  seq: string
  dataJson: string
}

const NOTE_LINK = `
  UPDATE cloud_setup_revisions SET seq = @seq, data_json = @dataJson, waits = @waits
  WHERE entity_type = 'identity_link' AND cloud_workspace_id = @cloudWorkspaceId AND entity_id = @entityId`

/**
 * Keeps what the cloud has of a link beside the link's revision. A link that waits has no place here yet, or gave it to
 * another one.
 */
export function noteLinkInCloud(
  { cloudWorkspaceId, entityId }: SetupEntity,
  link: CloudLink,
  waits = false,
): void {
  statement(NOTE_LINK).run({ ...link, cloudWorkspaceId, entityId, waits: waits ? 1 : 0 })
}

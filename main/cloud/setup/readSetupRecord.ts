/*
 * Looks up a single record by its entity type, for callers that compare or send it. The lists are
 * asked for one id where they allow it, and the workspace is cut down to the fields that travel.
 */
import { findCloudWorkspace } from '../../store/cloud/cloudWorkspaces'
import {
  listLinkRecords,
  listMemberRecords,
  listTeamRecords,
  readPreferenceRecord,
} from '../../store/cloud/setupRecords'
import type { SetupEntity } from '../../store/cloud/setupRevisions'
import type { SetupData } from './contentHash'

/** A record as this computer has it, in the form in which it travels; nothing when it can't or isn't there. */
export function readSetupRecord(workspaceId: string, entity: SetupEntity): SetupData | undefined {
  const { entityType, entityId, parentId = '' } = entity
  switch (entityType) {
    case 'workspace':
      return readWorkspaceRecord(workspaceId)
    case 'preference':
      return readPreferenceRecord(workspaceId, entityId)
    case 'team':
      // Gives undefined both when the team isn't there and when it is listed without data; callers
      // can't tell the two apart.
      return listTeamRecords(workspaceId, entityId)[0]?.data
    case 'team_member':
      return listMemberRecords(parentId).find(({ id }) => id === entityId)?.data
    case 'identity_link':
      return listLinkRecords(workspaceId, entityId)[0]?.data
  }
}

export function readWorkspaceRecord(workspaceId: string) {
  const workspace = findCloudWorkspace(workspaceId)
  if (!workspace) return undefined
  // These fields are what gets hashed and sent. A field added here changes the hash, so workspaces
  // that nobody touched would look edited.
  const { name, slug, icon, sortOrder } = workspace
  return { name, slug, icon, sortOrder }
}

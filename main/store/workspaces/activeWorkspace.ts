import { DEFAULT_WORKSPACE_ID } from '../../../shared/workspaces/workspaces'
import { getDb } from '../database'
import { ownWorkspaceId, peekActiveWorkspaceId } from './workspaceContext'
import { ensureDefaultWorkspaceExists, getWorkspaceFromDb, type Workspace } from './workspaces'

/** The workspace that the request or run began with; outside of one, the workspace that is shown. */
export function getActiveWorkspaceId(): string {
  const known = ownWorkspaceId() ?? peekActiveWorkspaceId()
  if (known) return known
  getDb() // Opening the database sets it.
  return ownWorkspaceId() ?? peekActiveWorkspaceId() ?? DEFAULT_WORKSPACE_ID
}

/** A workspace that is no longer there leaves its place to the default one. */
export function requireActiveWorkspace(): Workspace {
  const database = getDb()
  return getWorkspaceFromDb(getActiveWorkspaceId(), database) ?? ensureDefaultWorkspaceExists(database)
}

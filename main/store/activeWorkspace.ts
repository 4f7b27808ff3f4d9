import { getDb } from './database'
import { ownWorkspaceId, peekActiveWorkspaceId } from './workspaceContext'
import { DEFAULT_WORKSPACE_ID } from './workspaces'

/** The workspace that the request or run began with; outside of one, the workspace that is shown. */
export function getActiveWorkspaceId(): string {
  const known = ownWorkspaceId() ?? peekActiveWorkspaceId()
  if (known) return known
  getDb() // Opening the database sets it.
  return peekActiveWorkspaceId() ?? DEFAULT_WORKSPACE_ID
}

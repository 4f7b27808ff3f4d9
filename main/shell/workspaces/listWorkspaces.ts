/*
 * Lists the workspaces with a flag for each of four providers. A flag is true only where a
 * connection of that provider has the status 'connected', so one in 'error' counts as absent.
 * Connections are read once for each workspace, then searched by provider.
 */
import type { WorkspaceListItem } from '../../../shared/workspaces/workspaces'
import { listConnectionsFromDb } from '../../store/connections/connections'
import { getDb } from '../../store/database'
import { listWorkspacesFromDb, toWorkspaceSummary, type Workspace } from '../../store/workspaces/workspaces'

export function listWorkspaces(): WorkspaceListItem[] {
  return listWorkspacesFromDb(getDb()).map(workspaceListItem)
}

function workspaceListItem(workspace: Workspace): WorkspaceListItem {
  const connections = listConnectionsFromDb(workspace.id)
  const isConnected = (providerId: string) =>
    connections.some(connection => connection.providerId === providerId && connection.status === 'connected')
  return {
    ...toWorkspaceSummary(workspace),
    jiraConnected: isConnected('jira'),
    gitlabConnected: isConnected('gitlab'),
    openRouterConnected: isConnected('openrouter'),
    elevenLabsConnected: isConnected('elevenlabs'),
  }
}

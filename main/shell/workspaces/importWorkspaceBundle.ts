import { randomUUID } from 'node:crypto'
import type { WorkspacePreferences } from '../../../shared/workspaces/preferences'
import { LONGEST_WORKSPACE_NAME } from '../../../shared/workspaces/workspaces'
import { storeSecret } from '../../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../../store/connections/connections'
import { getDb, inTransaction } from '../../store/database'
import { saveWorkspacePreferencesToDb } from '../../store/workspaces/preferences'
import { createWorkspaceInDb } from '../../store/workspaces/workspaces'
import type { WorkspaceBundle } from './workspaceBundle'
import { activateWorkspace } from './workspaces'

/** Makes a new workspace of the bundle and shows it. One that can't be stored whole leaves nothing behind. */
export function importWorkspaceBundle(bundle: WorkspaceBundle): ReturnType<typeof activateWorkspace> {
  const { icon } = bundle.workspace
  const name = shortenName(bundle.workspace.name)
  const { id } = inTransaction(() => {
    const workspace = createWorkspaceInDb(getDb(), name, { icon })
    const jiraId = importConnections(bundle, workspace.id).get('jira')
    saveWorkspacePreferencesToDb(workspace.id, ofConnection(bundle.preferences, jiraId))
    return workspace
  })
  return activateWorkspace(id)
}

/** Shortens a name to the longest one allowed, without cutting an emoji in two. */
function shortenName(name: string): string {
  const next = new Intl.Segmenter().segment(name).containing(LONGEST_WORKSPACE_NAME)
  return name.slice(0, next?.index || LONGEST_WORKSPACE_NAME).trimEnd()
}

/** Gives the connections' new ids by provider. */
function importConnections(bundle: WorkspaceBundle, quartzmillWorkspaceId: string): Map<string, string> {
  const isCloudManaged = bundle.version === 2 && bundle.workspace.cloudManaged
  // A workspace has one connection for each provider: the last one listed.
  const lastOfProvider = new Map(bundle.connections.map(entry => [entry.providerId, entry]))
  const ids = new Map<string, string>()
  for (const { secrets, ...entry } of lastOfProvider.values()) {
    const id = randomUUID()
    ids.set(entry.providerId, id)
    const status = isCloudManaged ? 'disconnected' : entry.status
    upsertConnectionToDb({ ...entry, id, quartzmillWorkspaceId, status })
    for (const [secretName, secret] of Object.entries(secrets)) storeSecret(id, secretName, secret)
  }
  return ids
}

/**
 * Has the preferences name records of the new Jira connection: a record's id begins with its connection's, which was
 * another one where the file comes from.
 */
function ofConnection(preferences: WorkspacePreferences, jiraId: string | undefined): WorkspacePreferences {
  if (!jiraId) return preferences
  const { myJiraUserId, activeJiraSpaceId, agentScopeSprintId } = preferences
  const move = (id: string | undefined) => id?.replace(/^.*(?=:(user|project|sprint):)/, jiraId)
  return {
    ...preferences,
    myJiraUserId: move(myJiraUserId),
    activeJiraSpaceId: move(activeJiraSpaceId),
    agentScopeSprintId: move(agentScopeSprintId),
  }
}

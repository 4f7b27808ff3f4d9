/*
 * Brings the stored projects up to date with Jira, and sets which of them are selected. Both
 * functions answer with the list that the store holds afterwards.
 */
import type { Project } from '../../../shared/jira/jiraProjects'
import { storeWhileConnected } from '../../store/connections/storeWhileConnected'
import { listProjectsFromDb, setSelectedProjectsInDb } from '../../store/jira/jiraProjects'
import { readProjects, storeProjects } from '../projectMirror'
import { requireConnectedJira, requireConnectedJiraRead } from '../readAccess'

/** Asks Jira which projects there are. */
export async function refreshJiraProjects(): Promise<Project[]> {
  const site = await requireConnectedJiraRead('Connect Jira before loading projects.')
  const projects = await readProjects(site)
  const { id } = site.connection
  // Jira was awaited before this, so the connection may be gone by now; the write depends on it
  // still being there.
  storeWhileConnected(id, () => storeProjects(id, projects))
  return listProjectsFromDb(id)
}

/** Has exactly these projects mirrored from now on. */
export function setSelectedJiraProjects(projectIds: readonly string[]): Project[] {
  const connection = requireConnectedJira('Connect Jira before selecting projects.')
  return setSelectedProjectsInDb(connection.id, projectIds)
}

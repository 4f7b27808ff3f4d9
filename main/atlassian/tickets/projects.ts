import type { Project } from '../../../shared/jiraProjects'
import { listProjectsFromDb, setSelectedProjectsInDb } from '../../store/jiraProjects'
import { readProjects, storeProjects } from '../projectMirror'
import { requireConnectedJira, requireConnectedJiraRead } from '../readAccess'
import { storeWhileConnected } from '../storeWhileConnected'

/** Asks Jira which projects there are. */
export async function refreshJiraProjects(): Promise<Project[]> {
  const { connection, access } = await requireConnectedJiraRead('Connect Jira before loading projects.')
  const projects = await readProjects(connection, access)
  storeWhileConnected(connection.id, () => storeProjects(connection.id, projects))
  return listProjectsFromDb(connection.id)
}

/** Exactly these are mirrored from now on. */
export function setSelectedJiraProjects(projectIds: readonly string[]): Project[] {
  const connection = requireConnectedJira('Connect Jira before selecting projects.')
  return setSelectedProjectsInDb(connection.id, projectIds)
}

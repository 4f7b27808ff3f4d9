import type { Project } from '../../../shared/jira/jiraProjects'
import { listSelectedProjectsFromDb, setSelectedProjectsInDb } from '../../store/jira/jiraProjects'
import { getSyncMetadata } from '../../store/sync/syncMetadata'
import { store } from '../../sync/run'
import { readProjects, storeProjects } from '../projectMirror'
import { INITIAL_SYNC_SCOPE } from './finishRun'
import type { JiraSyncRun } from './jiraRun'

/** Brings the list of projects up to date, and returns it. */
export async function syncProjects(run: JiraSyncRun): Promise<Project[]> {
  const projects = await readProjects(run)
  const deleted = await store(run, connectionId => storeProjects(connectionId, projects))
  if (deleted > 0)
    run.warnings.push(`Marked ${deleted} cached Jira projects deleted because Jira no longer returned them.`)
  return projects
}

/**
 * The projects that a run works on: those asked for, or the user's selection, which is all of them at first. After the
 * first sync, an empty selection means none: the only selected project may be hidden for an hour, and nobody asked for
 * the others.
 */
export function resolveSelectedProjects(
  connectionId: string,
  projects: readonly Project[],
  projectIds: readonly string[] = [],
): Project[] {
  let selected = listSelectedProjectsFromDb(connectionId)
  if (!selected.length && !getSyncMetadata(connectionId, INITIAL_SYNC_SCOPE)) {
    setSelectedProjectsInDb(
      connectionId,
      projects.map(({ id }) => id),
    )
    selected = listSelectedProjectsFromDb(connectionId)
  }
  if (!projectIds.length) return selected
  const asked = projects.filter(({ id }) => projectIds.includes(id))
  if (!asked.length)
    throw new Error('The selected Jira space is not available. Refresh projects and try again.')
  return asked
}

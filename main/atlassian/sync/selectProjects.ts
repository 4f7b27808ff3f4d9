import type { Project } from '../../../shared/jiraProjects'
import {
  listProjectsFromDb,
  listSelectedProjectsFromDb,
  setSelectedProjectsInDb,
  softDeleteMissingProjects,
  upsertProjects,
} from '../../store/jiraProjects'
import { getJiraAccount } from '../jira/account'
import { listJiraProjects } from '../jira/projects'
import { type JiraSyncRun, store } from './syncRun'

/** Everything that Jira shows to the account. */
export async function syncProjects(run: JiraSyncRun): Promise<Project[]> {
  const projects = await listJiraProjects(run.connection, run.access)
  const listed = new Set(projects.map(({ source }) => source.externalId))
  const isMissing = ({ source }: Project) => !listed.has(source.externalId)
  // Someone who isn't signed in is told of no projects, and only this request says so.
  if (listProjectsFromDb(run.connection.id).some(isMissing)) await getJiraAccount(run.connection, run.access)
  const deleted = await store(run, connectionId => {
    upsertProjects(connectionId, projects)
    return softDeleteMissingProjects(connectionId, listed)
  })
  if (deleted > 0)
    run.warnings.push(`Marked ${deleted} cached Jira projects deleted because Jira no longer returned them.`)
  return projects
}

/** The projects that a run works on: those asked for, or the user's selection, which is all of them at first. */
export function resolveSelectedProjects(
  connectionId: string,
  projects: readonly Project[],
  projectIds: readonly string[] = [],
): Project[] {
  let selected = listSelectedProjectsFromDb(connectionId)
  if (!selected.length) {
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

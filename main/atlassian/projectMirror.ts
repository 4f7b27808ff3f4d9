import type { Project } from '../../shared/jira/jiraProjects'
import type { Site } from '../http/accessSource'
import { listProjectsFromDb, softDeleteMissingProjects, upsertProjects } from '../store/jira/jiraProjects'
import { getJiraAccount } from './jira/account'
import { listJiraProjects } from './jira/projects'

const idsOf = (projects: readonly Project[]) => new Set(projects.map(({ source }) => source.externalId))

/** Reads all projects that Jira shows to the account. Fails rather than leaving out any that are still there. */
export async function readProjects(site: Site): Promise<Project[]> {
  const projects = await listJiraProjects(site)
  const listed = idsOf(projects)
  const isMissing = ({ source }: Project) => !listed.has(source.externalId)
  // Someone who isn't signed in is told of no projects, and only this request says so.
  if (listProjectsFromDb(site.connection.id).some(isMissing)) await getJiraAccount(site)
  return projects
}

/** Stores the projects that Jira has. Marks all others as deleted, and returns how many they were. */
export function storeProjects(connectionId: string, projects: readonly Project[]): number {
  upsertProjects(connectionId, projects)
  return softDeleteMissingProjects(connectionId, idsOf(projects))
}

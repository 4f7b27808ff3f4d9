import type { Project } from '../../../shared/jira/jiraProjects'
import type { Status } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'
import { mapIssueStatus } from './mapIssue'
import { mapProject } from './mapProject'
import { listJiraOffsetValues } from './offsetPages'
import type { JiraProject, JiraStatus } from './replies'

/** Lists the projects whose tickets the account may see. To an administrator, Jira would list the closed ones too. */
export async function listJiraProjects(site: Site): Promise<Project[]> {
  const projects = await listJiraOffsetValues<JiraProject>(
    site,
    (startAt, pageSize) =>
      `/rest/api/3/project/search?action=browse&maxResults=${pageSize}&startAt=${startAt}`,
  )
  return projects.map(project => mapProject(site.connection, project))
}

/** Lists the statuses of a project, each once. Jira lists them by issue type, so that most come up several times. */
export async function listJiraStatuses(site: Site, project: Project): Promise<Status[]> {
  const path = `/rest/api/3/project/${encodeURIComponent(project.key)}/statuses`
  const issueTypes = await jiraRequest<{ statuses?: JiraStatus[] }[]>(site, path)
  const statuses = issueTypes.flatMap(type => type.statuses ?? [])
  const records = statuses.map(status => mapIssueStatus(site.connection.id, project.id, status))
  return [...new Map(records.map(status => [status.id, status])).values()]
}

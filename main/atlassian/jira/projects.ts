import type { ConnectionSummary } from '../../../shared/connections'
import type { Project } from '../../../shared/jiraProjects'
import type { Status } from '../../../shared/jiraTickets'
import type { AccessSource } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'
import { mapIssueStatus } from './mapIssue'
import { mapProject } from './mapProject'
import { listJiraOffsetValues } from './offsetPages'
import type { JiraProject, JiraStatus } from './replies'

export async function listJiraProjects(
  connection: ConnectionSummary,
  access: AccessSource,
): Promise<Project[]> {
  const projects = await listJiraOffsetValues<JiraProject>(
    connection,
    access,
    (startAt, pageSize) => `/rest/api/3/project/search?maxResults=${pageSize}&startAt=${startAt}`,
  )
  return projects.map(project => mapProject(connection, project))
}

/** Jira lists them by issue type, so that most come up several times. */
export async function listJiraStatuses(
  connection: ConnectionSummary,
  access: AccessSource,
  project: Project,
): Promise<Status[]> {
  const path = `/rest/api/3/project/${encodeURIComponent(project.key)}/statuses`
  const issueTypes = await jiraRequest<{ statuses?: JiraStatus[] }[]>(connection, access, path)
  const statuses = issueTypes.flatMap(type => type.statuses ?? [])
  const records = statuses.map(status => mapIssueStatus(connection.id, project.id, status))
  return [...new Map(records.map(status => [status.id, status])).values()]
}

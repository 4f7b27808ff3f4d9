import { statement } from '../database'

/** A mirrored row's id ends with the id that its service gave the thing, which is the same on every computer. */
const kinds = {
  jiraProject: { table: 'projects', provider: 'jira', mark: ':project:' },
  jiraSprint: { table: 'sprints', provider: 'jira', mark: ':sprint:' },
  jiraUser: { table: 'users', provider: 'jira', mark: ':user:' },
  gitlabProject: { table: 'gitlab_projects', provider: 'gitlab', mark: ':gitlab-project:' },
  gitlabUser: { table: 'gitlab_users', provider: 'gitlab', mark: ':gitlab-user:' },
} as const
export type MirroredKind = keyof typeof kinds

/**
 * The service's own id, taken from a mirrored row's. An id that came from another computer, and was not found here yet,
 * is the service's own already.
 */
export function providerIdOf(kind: MirroredKind, id: string | null): string | null {
  if (!id) return null
  const { mark } = kinds[kind]
  const at = id.indexOf(mark)
  return at < 0 ? id : id.slice(at + mark.length)
}

/**
 * SQL for the mirrored row that a column names by its service's id, and for what the column holds where there is none.
 * Takes the workspace's own connections as @jira and @gitlab: others may have the same numbers.
 */
export function mirroredId(kind: MirroredKind, column: string): string {
  const { table, provider, mark } = kinds[kind]
  return `coalesce((SELECT id FROM ${table} WHERE id = @${provider} || '${mark}' || ${column}), ${column})`
}

export interface OwnConnections {
  jira: string | null
  gitlab: string | null
}

const OWN_CONNECTIONS = `
  SELECT max(id) FILTER (WHERE provider_id = 'jira') AS jira,
         max(id) FILTER (WHERE provider_id = 'gitlab') AS gitlab
  FROM connections WHERE quartzmill_workspace_id = ?`

export function ownConnections(workspaceId: string): OwnConnections {
  return statement<OwnConnections>(OWN_CONNECTIONS).get(workspaceId)!
}

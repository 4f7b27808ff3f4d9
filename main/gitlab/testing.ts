import { randomUUID } from 'node:crypto'
import { onTestFinished } from 'vitest'
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { GitLabProject as SiteProject } from '../../test/gitlab/siteData'
import { type GitLabSite, type SiteOptions, startGitLabSite } from '../../test/gitlab/startGitLabSite'
import { storeSecret } from '../store/connections/connectionSecrets'
import { upsertConnectionToDb } from '../store/connections/connections'
import { type GitLabProjectRecord, upsertGitLabProjects } from '../store/gitlab/gitlabProjects'
import { gitlabProjectId } from '../store/gitlab/recordIds'
import { getActiveWorkspaceId } from '../store/workspaces/activeWorkspace'

export interface ConnectedGitLab {
  site: GitLabSite
  connection: ConnectionSummary
  /** What the connection signs in with. */
  access: string
}

/** Stores a project of the site as the sync would. */
export function storeTestProject(
  { site, connection }: ConnectedGitLab,
  { id, path, name, defaultBranch }: SiteProject = site.projects[0]!,
  values: Partial<GitLabProjectRecord> = {},
): GitLabProjectRecord {
  const webUrl = `${site.url}/${path}`
  // `values` comes last and so can replace any of the fields before it, such as `selected` or
  // `mirrorStatus`.
  const project: GitLabProjectRecord = {
    id: gitlabProjectId(connection.id, String(id)),
    source: { providerId: 'gitlab', externalId: String(id), url: webUrl },
    pathWithNamespace: path,
    name,
    webUrl,
    defaultBranch,
    cloneUrlHttps: `${webUrl}.git`,
    selected: true,
    mirrorStatus: 'none',
    ...values,
  }
  upsertGitLabProjects(connection.id, [project])
  return project
}

/** A stand-in that ends with the test, and that the active workspace of the test store is connected to. */
export async function connectTestGitLab(options?: SiteOptions): Promise<ConnectedGitLab> {
  const site = await startGitLabSite(options)
  // Registered as soon as the site runs, so the site is stopped even if a later step fails. This
  // works only within a running test.
  onTestFinished(() => site.stop())
  const { id, name, email, token: access } = site.account
  const connection: ConnectionSummary = {
    id: randomUUID(),
    quartzmillWorkspaceId: getActiveWorkspaceId(),
    providerId: 'gitlab',
    displayName: `GitLab - ${name}`,
    atlassianSiteId: String(id),
    baseUrl: site.url,
    accountEmail: email,
    status: 'connected',
    authMode: 'local',
  }
  upsertConnectionToDb(connection)
  storeSecret(connection.id, 'personalAccessToken', access)
  return { site, connection, access }
}

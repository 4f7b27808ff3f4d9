import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { inTransaction, statement, writeAll } from '../database'
import { listMissingExternalRows } from '../missingRows'
import { ownPath } from '../ownFile'
import { updateSelectedRowsInDb } from '../selection'
import { asBrought, updateChanged } from '../updateChanged'
import { withoutNulls } from '../withoutNulls'
import { deleteGitCommitsByIds } from './gitCommits'

/** A project with what the page isn't told of it. */
export interface GitLabProjectRecord extends GitLabProject {
  selected: boolean
  mirrorPath?: string
  /** When its mirror was last cloned or fetched. */
  lastFetchedAt?: string
  /** When somebody last pushed or commented, as GitLab tells it, which may be an hour late. */
  lastActivityAt?: string
  /** All commits since then are stored. An empty text stands for the whole history. */
  commitsSince?: string
  /** Since then, the files that each commit changed are stored as well, which only a mirror tells. */
  filesSince?: string
  /** Whether nothing was ever pushed. Only a listing tells this, and it is not stored. */
  isEmpty?: boolean
}

/**
 * How many parts at the end of a mirror's path are the same wherever the data folder lies: a folder for all mirrors,
 * one for the connection, and the mirror's own.
 */
const MIRROR_PARTS = 3

type ProjectRow = Omit<GitLabProjectRecord, 'source' | 'selected'> & { externalId: string; selected: 0 | 1 }

const LIVE_PROJECTS = `
  SELECT id, external_id AS externalId, path_with_namespace AS pathWithNamespace, name, web_url AS webUrl,
         default_branch AS defaultBranch, visibility, clone_url_https AS cloneUrlHttps, selected,
         mirror_status AS mirrorStatus, mirror_path AS mirrorPath, mirror_error AS mirrorError,
         last_synced_at AS lastSyncedAt, last_fetched_at AS lastFetchedAt, last_activity_at AS lastActivityAt,
         repository_size_bytes AS repositorySizeBytes, commits_since AS commitsSince, files_since AS filesSince
  FROM gitlab_projects WHERE deleted_at IS NULL`

function rowToGitLabProject({ externalId, selected, ...row }: ProjectRow): GitLabProjectRecord {
  const source = { providerId: 'gitlab', externalId, url: row.webUrl }
  const mirrorPath = row.mirrorPath && ownPath(row.mirrorPath, MIRROR_PARTS)
  return { ...withoutNulls({ ...row, mirrorPath }), source, selected: selected === 1 }
}

/** What a reply may lack, as for a guest, stays as it was; so do the selection, the mirror and the cursor. */
const MERGED = {
  ...asBrought('path_with_namespace', 'name', 'web_url', 'default_branch', 'visibility', 'clone_url_https'),
  last_activity_at: 'coalesce(excluded.last_activity_at, last_activity_at)',
  repository_size_bytes: 'coalesce(excluded.repository_size_bytes, repository_size_bytes)',
  deleted_at: 'NULL',
}

const UPSERT_PROJECT = `
  INSERT INTO gitlab_projects (id, connection_id, provider_id, external_id, path_with_namespace, name, web_url,
                               default_branch, visibility, clone_url_https, selected, mirror_status,
                               last_activity_at, repository_size_bytes)
  VALUES (@id, @connectionId, 'gitlab', @externalId, @pathWithNamespace, @name, @webUrl, @defaultBranch,
          @visibility, @cloneUrlHttps, @selected, @mirrorStatus, @lastActivityAt, @repositorySizeBytes)
  ON CONFLICT (connection_id, external_id) ${updateChanged(MERGED)}`

export function upsertGitLabProjects(connectionId: string, projects: readonly GitLabProjectRecord[]): void {
  writeAll(
    UPSERT_PROJECT,
    projects.map(project => ({
      id: project.id,
      connectionId,
      externalId: project.source.externalId,
      pathWithNamespace: project.pathWithNamespace,
      name: project.name,
      webUrl: project.webUrl,
      defaultBranch: project.defaultBranch ?? null,
      visibility: project.visibility ?? null,
      cloneUrlHttps: project.cloneUrlHttps ?? null,
      selected: project.selected ? 1 : 0,
      mirrorStatus: project.mirrorStatus,
      lastActivityAt: project.lastActivityAt ?? null,
      repositorySizeBytes: project.repositorySizeBytes ?? null,
    })),
  )
}

export function getGitLabProjectFromDb(projectId: string): GitLabProjectRecord | undefined {
  const row = statement<ProjectRow>(`${LIVE_PROJECTS} AND id = ?`).get(projectId)
  return row && rowToGitLabProject(row)
}

/** Selected ones first. */
export function listGitLabProjectsFromDb(connectionId: string): GitLabProjectRecord[] {
  return statement<ProjectRow>(
    `${LIVE_PROJECTS} AND connection_id = ? ORDER BY selected DESC, path_with_namespace`,
  )
    .all(connectionId)
    .map(rowToGitLabProject)
}

export function listSelectedGitLabProjectsFromDb(connectionId: string): GitLabProjectRecord[] {
  return listGitLabProjectsFromDb(connectionId).filter(({ selected }) => selected)
}

/** Exactly the given projects are selected afterwards. */
export function setSelectedGitLabProjectsInDb(
  connectionId: string,
  projectIds: readonly string[],
): GitLabProjectRecord[] {
  updateSelectedRowsInDb(
    connectionId,
    listGitLabProjectsFromDb(connectionId),
    projectIds,
    'UPDATE gitlab_projects SET selected = @selected WHERE connection_id = @connectionId AND id = @id',
  )
  return listGitLabProjectsFromDb(connectionId)
}

const MISSING_CANDIDATES = `
  SELECT id, external_id FROM gitlab_projects WHERE connection_id = ? AND deleted_at IS NULL`

/** The live projects that are not among those that GitLab reported. */
export function listMissingGitLabProjectIds(
  connectionId: string,
  reportedExternalIds: ReadonlySet<string>,
): string[] {
  return listMissingExternalRows<{ id: string; external_id: string }>(
    MISSING_CANDIDATES,
    reportedExternalIds,
    connectionId,
  ).map(({ id }) => id)
}

const COMMITS_OF_PROJECTS = `
  SELECT id FROM git_commits WHERE project_id IN (SELECT value FROM json_each(?)) LIMIT ?`

const MARK_PROJECTS = `
  UPDATE gitlab_projects SET deleted_at = @now WHERE id IN (SELECT value FROM json_each(@projectIds))`

/**
 * Marks the projects that GitLab no longer reports as deleted, deletes their commits, and says how many projects they
 * were. Each keeps its selection: it may only have been hidden for an hour.
 */
export function softDeleteMissingGitLabProjects(
  connectionId: string,
  reportedExternalIds: ReadonlySet<string>,
): number {
  const missing = listMissingGitLabProjectIds(connectionId, reportedExternalIds)
  if (!missing.length) return 0
  inTransaction(() => {
    statement(MARK_PROJECTS).run({ projectIds: JSON.stringify(missing), now: new Date().toISOString() })
    deleteCommitsOfProjects(missing)
  })
  return missing.length
}

/**
 * Returns how many it deleted: at most `limit`, which lets other work have its turn in between. What people linked or
 * unlinked by hand waits for the commits, which come back with their project.
 */
export function deleteCommitsOfProjects(projectIds: readonly string[], limit = -1): number {
  const commits = statement<string>(COMMITS_OF_PROJECTS).pluck()
  return deleteGitCommitsByIds(commits.all(JSON.stringify(projectIds), limit), { keepsManualLinks: true })
}

const MIRROR_COLUMNS = {
  mirrorStatus: 'mirror_status',
  mirrorPath: 'mirror_path',
  mirrorError: 'mirror_error',
  lastFetchedAt: 'last_fetched_at',
}

/** What changes of a mirror. Null clears a member. */
interface MirrorPatch {
  mirrorStatus?: GitLabProject['mirrorStatus']
  mirrorPath?: string | null
  mirrorError?: string | null
  lastFetchedAt?: string | null
}

export function updateGitLabProjectMirror(projectId: string, patch: MirrorPatch): void {
  const names = (Object.keys(MIRROR_COLUMNS) as (keyof MirrorPatch)[]).filter(
    name => patch[name] !== undefined,
  )
  if (!names.length) return
  const assignments = names.map(name => `${MIRROR_COLUMNS[name]} = @${name}`)
  statement(`UPDATE gitlab_projects SET ${assignments} WHERE id = @projectId`).run({ ...patch, projectId })
}

export function updateGitLabProjectLastSyncedAt(projectId: string, lastSyncedAt: string): void {
  statement(`
    UPDATE gitlab_projects SET last_synced_at = @lastSyncedAt
    WHERE id = @projectId AND last_synced_at IS NOT @lastSyncedAt`).run({ projectId, lastSyncedAt })
}

/** Notes how far back the project is read, and what of that was read from a mirror. */
export function updateHistoryOfGitLabProject(
  projectId: string,
  { commitsSince, filesSince }: Pick<GitLabProjectRecord, 'commitsSince' | 'filesSince'>,
): void {
  statement(`
    UPDATE gitlab_projects SET commits_since = coalesce(@commitsSince, commits_since),
                               files_since = coalesce(@filesSince, files_since)
    WHERE id = @projectId AND (commits_since, files_since)
          IS NOT (coalesce(@commitsSince, commits_since), coalesce(@filesSince, files_since))`).run({
    projectId,
    commitsSince: commitsSince ?? null,
    filesSince: filesSince ?? null,
  })
}

/** A project without commits has to be read from its beginning, however far it was read before. */
export function healGitLabProjectSyncCursors(connectionId: string): void {
  statement(`
    UPDATE gitlab_projects SET last_synced_at = NULL, commits_since = NULL, files_since = NULL
    WHERE connection_id = ? AND coalesce(last_synced_at, commits_since, files_since) IS NOT NULL
          AND NOT EXISTS (SELECT 1 FROM git_commits WHERE project_id = gitlab_projects.id)`).run(connectionId)
}

export interface GitCommitSyncStats {
  commitCount: number
  /** Absent when there is none. */
  latestCommittedAt?: string
}

/** A commit dated after now doesn't count as the latest: one wrong clock would hold up the sync for years. */
const SYNC_STATS = `
  SELECT (SELECT count(*) FROM git_commits WHERE project_id = @projectId) AS commitCount,
         (SELECT max(committed_at) FROM git_commits WHERE project_id = @projectId AND committed_at <= @now)
           AS latestCommittedAt`

export function getGitCommitSyncStatsForProject(projectId: string): GitCommitSyncStats {
  const values = { projectId, now: new Date().toISOString() }
  return withoutNulls(statement<GitCommitSyncStats>(SYNC_STATS).get(values)!)
}

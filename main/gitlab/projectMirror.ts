import { MAX_LISTED_PROJECTS } from '../../shared/gitlab/gitlabProjects'
import {
  deleteCommitsOfProjects,
  type GitLabProjectRecord,
  healGitLabProjectSyncCursors,
  listMissingGitLabProjectIds,
  listSelectedGitLabProjectsFromDb,
  setSelectedGitLabProjectsInDb,
  softDeleteMissingGitLabProjects,
  upsertGitLabProjects,
} from '../store/gitlab/gitlabProjects'
import { getSyncMetadata, saveSyncMetadata } from '../store/sync/syncMetadata'
import { beginRun, type SyncRun, stopIfAsked, store } from '../sync/run'
import { createCancellation } from '../sync/syncRegistry'
import { listGitLabProjectPage, listGitLabProjects } from './client/projects'
import { requireConnectedGitLab, resolveGitLabReadAccess } from './readAccess'

const SELECTED_AT_FIRST = 5
const FIRST_SYNC_SCOPE = 'gitlab-first-sync'
/** Deleting one takes a while: its words leave the search index. */
const COMMITS_DELETED_AT_ONCE = 2000

interface MirroredProjects {
  /** As GitLab listed them: the most recently active first. */
  projects: GitLabProjectRecord[]
  /** How many are gone there. */
  deleted: number
}

/** Reads what GitLab lists, and marks the others as deleted. */
export async function mirrorGitLabProjects(run: SyncRun): Promise<MirroredProjects> {
  const projects = await listGitLabProjects(run)
  stopIfAsked(run)
  const idsOf = () => new Set(projects.map(({ source }) => source.externalId))
  const missing = () => listMissingGitLabProjectIds(run.connection.id, idsOf())
  const isWhole = projects.length < MAX_LISTED_PROJECTS
  if (isWhole && missing().length) {
    // A push moves a project to the top: while the pages were read it may have passed from one to another.
    const listed = idsOf()
    const first = await listGitLabProjectPage(run, 1)
    projects.unshift(...first.filter(({ source }) => !listed.has(source.externalId)))
    while (await store(run, () => deleteCommitsOfProjects(missing(), COMMITS_DELETED_AT_ONCE))) {}
  }
  return store(run, connectionId => {
    upsertGitLabProjects(connectionId, projects)
    const deleted = isWhole ? softDeleteMissingGitLabProjects(connectionId, idsOf()) : 0
    healGitLabProjectSyncCursors(connectionId)
    return { projects, deleted }
  })
}

/** Until the connection's first sync has ended nobody has had a choice: the most recently active are taken. */
export function selectFirstProjects(connectionId: string, listed: readonly GitLabProjectRecord[]): void {
  if (hadFirstSync(connectionId) || listSelectedGitLabProjectsFromDb(connectionId).length) return
  setSelectedGitLabProjectsInDb(
    connectionId,
    listed.slice(0, SELECTED_AT_FIRST).map(({ id }) => id),
  )
}

export function hadFirstSync(connectionId: string): boolean {
  return getSyncMetadata(connectionId, FIRST_SYNC_SCOPE) !== undefined
}

export function noteFirstSync(connectionId: string): void {
  if (!hadFirstSync(connectionId))
    saveSyncMetadata(connectionId, 'gitlab', FIRST_SYNC_SCOPE, { endedAt: new Date().toISOString() })
}

/** For what reads and stores outside of a sync: it ends with its connection. */
export async function beginGitLabWork(connectedMessage?: string): Promise<SyncRun> {
  const { connection } = await requireConnectedGitLab(connectedMessage)
  return beginRun(connection, resolveGitLabReadAccess, createCancellation(), {})
}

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
/** Deleting a commit takes a while, since its words have to leave the search index. */
const COMMITS_DELETED_AT_ONCE = 2000

interface MirroredProjects {
  /** The projects as GitLab listed them, the most recently active first. */
  projects: GitLabProjectRecord[]
  /** How many projects were marked as deleted, because GitLab no longer lists them. */
  deleted: number
}

/** Stores the projects that GitLab lists, and marks all others as deleted. */
export async function mirrorGitLabProjects(run: SyncRun): Promise<MirroredProjects> {
  const projects = await listGitLabProjects(run)
  stopIfAsked(run)
  const listedIds = new Set(projects.map(({ source }) => source.externalId))
  const findMissing = () => listMissingGitLabProjectIds(run.connection.id, listedIds)
  const isWhole = projects.length < MAX_LISTED_PROJECTS
  if (isWhole && findMissing().length) {
    // A push moves a project to the top, so while the pages were read it may have escaped all of them.
    const firstPage = await listGitLabProjectPage(run, 1)
    const escaped = firstPage.filter(({ source }) => !listedIds.has(source.externalId))
    projects.unshift(...escaped)
    for (const { source } of escaped) listedIds.add(source.externalId)
    await deleteCommitsInPortions(run, findMissing)
  }
  return store(run, connectionId => {
    upsertGitLabProjects(connectionId, projects)
    const deleted = isWhole ? softDeleteMissingGitLabProjects(connectionId, listedIds) : 0
    healGitLabProjectSyncCursors(connectionId)
    return { projects, deleted }
  })
}

async function deleteCommitsInPortions(run: SyncRun, findProjectIds: () => string[]): Promise<void> {
  let deleted: number
  do {
    deleted = await store(run, () => deleteCommitsOfProjects(findProjectIds(), COMMITS_DELETED_AT_ONCE))
  } while (deleted > 0)
}

/**
 * Selects the most recently active projects for a connection whose first sync hasn't ended yet: until then, nobody has
 * had a choice.
 */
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

/** Begins work that reads and stores outside of a sync. Like a sync, it ends once its connection is gone. */
export async function beginGitLabWork(connectedMessage?: string): Promise<SyncRun> {
  const { connection } = await requireConnectedGitLab(connectedMessage)
  return beginRun(connection, resolveGitLabReadAccess, createCancellation(), {})
}

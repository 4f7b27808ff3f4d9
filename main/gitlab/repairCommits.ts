/*
 * Fills in stored commits of which little more than the sha is known, or removes them. Repair goes
 * project by project and tries three sources in turn: each commit by its sha, then the pages of
 * the project's commits, then its local mirror. A set of pending shas links these steps: whatever
 * arrives whole leaves the set, and a later source is used only while some are left.
 */
import {
  buildLongTaskProgress,
  type LongTaskProgress,
  longTaskIds,
  longTaskTitles,
} from '../../shared/sync/longTasks'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { type GitCommitRecord, isIncompleteGitCommit } from '../store/gitlab/commitRecords'
import { deleteGitCommitsByIds } from '../store/gitlab/gitCommits'
import { type GitLabProjectRecord, getGitLabProjectFromDb } from '../store/gitlab/gitlabProjects'
import {
  countIncompleteGitCommitsFromDb,
  listIncompleteGitCommitsFromDb,
} from '../store/gitlab/incompleteCommits'
import { type SyncRun, store } from '../sync/run'
import { getGitLabCommit, listGitLabCommits } from './client/commits'
import { isRefusedProject, isRefusedToken } from './lineStats/gitlabFailures'
import { ingestCommitsFromMirror } from './mirrors/ingestCommitsFromMirror'
import { MIRROR_COMMITS_LIMIT } from './mirrors/persistMirrorCommits'
import { beginGitLabWork } from './projectMirror'
import { beginCommitLinking, storeCommits } from './storeCommits'

/**
 * With 50 commits to a page, at most 1,000 commits of a project are looked through.
 */
const REPAIR_COMMITS_MAX_PAGES = 20
const COMMITS_PAGE_SIZE = 50

interface RepairResult {
  incompleteBefore: number
  repaired: number
  /** Always 0, since repairing removes none. */
  removed: number
  remaining: number
}

/** Asks GitLab again for the commits of which nothing but the sha is known. */
export async function repairIncompleteGitCommits(
  onProgress: (progress: LongTaskProgress) => void,
): Promise<RepairResult> {
  const run = await beginGitLabWork()
  const incomplete = listIncompleteGitCommitsFromDb(run.connection.id)
  const total = incomplete.length
  const show = (message: string, current: number, more: Partial<LongTaskProgress> = {}) => {
    const taskId = longTaskIds.repairCommits
    onProgress(
      buildLongTaskProgress({ taskId, title: longTaskTitles[taskId], message, current, total, ...more }),
    )
  }
  if (!total) {
    show('No incomplete commits in cache.', 0, { phase: 'complete' })
    return { incompleteBefore: 0, repaired: 0, removed: 0, remaining: 0 }
  }

  const all = total.toLocaleString()
  show(`Repairing ${all} incomplete commits from GitLab…`, 0)
  let repaired = 0
  const projectIds = [...new Set(incomplete.map(({ projectId }) => projectId))]
  for (const [index, projectId] of projectIds.entries()) {
    const project = getGitLabProjectFromDb(projectId)
    // The commits of a project that is no longer stored are passed over and still count as
    // remaining.
    if (!project) continue
    const place = `Repository ${index + 1} of ${projectIds.length}`
    show(`Refreshing ${project.pathWithNamespace}…`, repaired, { detail: place })
    const shas = incomplete.filter(commit => commit.projectId === projectId).map(({ sha }) => sha)
    repaired += await refreshIncompleteCommitsForProject(run, project, new Set(shas))
    const message = `Repaired ${repaired.toLocaleString()} of ${all} commits…`
    show(message, repaired, { detail: project.pathWithNamespace })
  }

  // Counted anew from the store, not worked out from `repaired`, so it also covers commits that
  // became incomplete or went away meanwhile.
  const remaining = countIncompleteGitCommitsFromDb(run.connection.id)
  const detail = remaining ? 'Try Sync GitLab or remove remaining incomplete commits.' : undefined
  const message = `Finished — ${repaired.toLocaleString()} repaired, ${remaining.toLocaleString()} still incomplete.`
  // The current count is given as `total` even if some commits remain, since the work itself is
  // done.
  show(message, total, { phase: 'complete', detail })
  return { incompleteBefore: total, repaired, removed: 0, remaining }
}

/** Returns how many of the pending commits are whole now, and leaves the others in `pendingShas`. */
async function refreshIncompleteCommitsForProject(
  run: SyncRun,
  project: GitLabProjectRecord,
  pendingShas: Set<string>,
): Promise<number> {
  const before = pendingShas.size
  const linking = beginCommitLinking()
  // Storing comes first, so a commit counts as repaired only once it is kept. One that is still
  // incomplete stays pending, and one that wasn't pending changes nothing in the set.
  const take = async (commits: GitCommitRecord[]) => {
    await store(run, connectionId => storeCommits(connectionId, commits, linking))
    for (const commit of commits) if (!isIncompleteGitCommit(commit)) pendingShas.delete(commit.sha)
  }
  try {
    // The loop runs over a copy, since `take` deletes from the set meanwhile. Empty shas are left
    // out, as they name no commit to ask for.
    for (const sha of [...pendingShas].filter(Boolean)) {
      const commit = await getGitLabCommit(run, project, sha).catch(error => {
        // Any other failure concerns this one commit, which stays pending while the next is tried.
        // These three would meet every further request too, so they end the loop.
        if (run.isOver || isRefusedToken(error) || isRefusedProject(error)) throw error
      })
      if (commit) await take([commit])
    }
    // Stops as soon as nothing is pending. A short page is the last one: 120 commits come as 50,
    // 50 and 20, and no fourth page is asked for.
    for (let page = 1; page <= REPAIR_COMMITS_MAX_PAGES && pendingShas.size; page += 1) {
      const commits = await listGitLabCommits(run, project, { page, perPage: COMMITS_PAGE_SIZE })
      if (commits.length) await take(commits)
      if (commits.length < COMMITS_PAGE_SIZE) break
    }
  } catch (error) {
    // A project that GitLab keeps from this account doesn't hold up the others. Its mirror may still know the commits.
    if (!isRefusedProject(error)) throw error
  }
  // The project is read again because its mirror may have changed since the repair began. If it is
  // gone from the store, the record at hand serves.
  const { mirrorPath, mirrorStatus } = getGitLabProjectFromDb(project.id) ?? project
  if (mirrorPath && mirrorStatus === 'ready' && pendingShas.size) {
    const read = { limit: MIRROR_COMMITS_LIMIT }
    const { commits } = await ingestCommitsFromMirror(run.connection, project, mirrorPath, read)
    if (commits.length) await take(commits)
  }
  // If 3 were pending and 1 is left, 2 were repaired, whichever source they came from.
  return before - pendingShas.size
}

/** Removes incomplete commits with all that hangs on them, links made by hand included. */
export function removeIncompleteGitCommits(): { removed: number; remaining: number } {
  // Only the store is touched, so this works without GitLab being connected.
  const connection = findConnectionForActiveWorkspace('gitlab')
  if (!connection) return { removed: 0, remaining: 0 }
  const removed = deleteGitCommitsByIds(listIncompleteGitCommitsFromDb(connection.id).map(({ id }) => id))
  return { removed, remaining: countIncompleteGitCommitsFromDb(connection.id) }
}

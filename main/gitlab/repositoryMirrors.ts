import { subtractOverlap } from '../http/subtractOverlap'
import {
  type GitLabProjectRecord,
  getGitCommitSyncStatsForProject,
  getGitLabProjectFromDb,
  upsertGitLabProjects,
} from '../store/gitlab/gitlabProjects'
import { type SyncRun, store } from '../sync/run'
import { getGitLabProject } from './client/projects'
import { historyBegin } from './historyBegin'
import { cloneGitLabMirror, fetchGitLabMirror } from './mirrors/cloneGitLabMirror'
import { persistMirrorCommits, persistMirrorHistory } from './mirrors/persistMirrorCommits'
import { beginGitLabWork } from './projectMirror'
import { requireGitLabProjectContext } from './readAccess'
import { beginCommitLinking } from './storeCommits'
import { INCREMENTAL_SYNC_OVERLAP_MS } from './sync/projectReadings'

/** Copies a repository to this machine, and reads its commits from there, as far back as they are shown. */
export async function cloneCachedGitLabProject(
  projectId: string,
): Promise<{ mirrorPath: string; commitsIngested: number }> {
  const known = await requireGitLabProjectContext(projectId)
  const work = await beginGitLabWork()
  const project = await rereadProject(work, known.project)
  const mirrorPath = await cloneGitLabMirror(work, project)
  const commitsIngested = await persistMirrorHistory(work, {
    project,
    mirrorPath,
    linking: beginCommitLinking(),
    since: historyBegin(),
  })
  return { mirrorPath, commitsIngested }
}

/** Brings the copy up to date, and reads the commits from shortly before the newest that is stored. */
export async function fetchCachedGitLabMirror(projectId: string): Promise<{ commitsIngested: number }> {
  const known = await requireGitLabProjectContext(projectId)
  const work = await beginGitLabWork()
  const project = await rereadProject(work, known.project)
  const mirrorPath = await fetchGitLabMirror(work, project)
  const newest = getGitCommitSyncStatsForProject(projectId).latestCommittedAt ?? project.lastSyncedAt
  const since = newest && subtractOverlap(newest, INCREMENTAL_SYNC_OVERLAP_MS)
  const commitsIngested = await persistMirrorCommits(work, {
    project,
    mirrorPath,
    linking: beginCommitLinking(),
    since,
  })
  return { commitsIngested }
}

/** Asks GitLab for the project again: it may have moved since it was listed, and another may have taken its place. */
async function rereadProject(work: SyncRun, known: GitLabProjectRecord): Promise<GitLabProjectRecord> {
  const project = await getGitLabProject(work, known)
  return store(work, connectionId => {
    upsertGitLabProjects(connectionId, [project])
    return getGitLabProjectFromDb(project.id)!
  })
}

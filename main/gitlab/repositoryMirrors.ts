import { subtractOverlap } from '../http/subtractOverlap'
import { getGitCommitSyncStatsForProject } from '../store/gitlab/gitlabProjects'
import { cloneGitLabMirror, fetchGitLabMirror } from './mirrors/cloneGitLabMirror'
import { persistMirrorCommits } from './mirrors/persistMirrorCommits'
import { beginGitLabWork } from './projectMirror'
import { requireGitLabProjectContext } from './readAccess'
import { beginCommitLinking } from './storeCommits'
import { INCREMENTAL_SYNC_OVERLAP_MS } from './sync/projectReadings'

/** Copies a repository to this machine, and reads its newest commits from there. */
export async function cloneCachedGitLabProject(
  projectId: string,
): Promise<{ mirrorPath: string; commitsIngested: number }> {
  const { project } = await requireGitLabProjectContext(projectId)
  const work = await beginGitLabWork()
  const mirrorPath = await cloneGitLabMirror(work, project)
  const commitsIngested = await persistMirrorCommits(
    work,
    project,
    mirrorPath,
    undefined,
    beginCommitLinking(),
  )
  return { mirrorPath, commitsIngested }
}

/** Brings the copy up to date, and reads the commits from shortly before the newest that is stored. */
export async function fetchCachedGitLabMirror(projectId: string): Promise<{ commitsIngested: number }> {
  const { project } = await requireGitLabProjectContext(projectId)
  const work = await beginGitLabWork()
  const mirrorPath = await fetchGitLabMirror(work, project)
  const newest = getGitCommitSyncStatsForProject(projectId).latestCommittedAt ?? project.lastSyncedAt
  const since = newest && subtractOverlap(newest, INCREMENTAL_SYNC_OVERLAP_MS)
  return {
    commitsIngested: await persistMirrorCommits(work, project, mirrorPath, since, beginCommitLinking()),
  }
}

import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import type { GitCommitRecord } from '../../store/gitlab/commitRecords'
import { updateGitCommitLineStats } from '../../store/gitlab/gitCommits'
import { getGitLabProjectFromDb, updateHistoryOfGitLabProject } from '../../store/gitlab/gitlabProjects'
import { listCommitsWithoutLineStats } from '../../store/gitlab/missingLineStats'
import { type SyncRun, stopIfAsked, store } from '../../sync/run'
import { type CommitLinking, storeCommits } from '../storeCommits'
import { explainDamage } from './explainDamage'
import { ingestCommitsFromMirror, type MirrorQuery } from './ingestCommitsFromMirror'
import { readMirrorLineStats } from './readMirrorLineStats'

export const MIRROR_COMMITS_LIMIT = 500
const STORED_AT_ONCE = 100

type MirroredProject = Pick<GitLabProject, 'id' | 'source' | 'webUrl'>

/** Reads a mirror's newest commits into the store, with the files that each changed, and says how many they were. */
export async function persistMirrorCommits(
  run: SyncRun,
  project: MirroredProject,
  mirrorPath: string,
  since: string | undefined,
  linking: CommitLinking,
  limit = MIRROR_COMMITS_LIMIT,
): Promise<number> {
  return (await persistPortion(run, project, mirrorPath, { since, limit }, linking)).length
}

async function persistPortion(
  run: SyncRun,
  project: MirroredProject,
  mirrorPath: string,
  query: MirrorQuery,
  linking: CommitLinking,
): Promise<GitCommitRecord[]> {
  const read = ingestCommitsFromMirror(run.connection, project, mirrorPath, query)
  const { commits, changedPathsByCommitId } = await read.catch(async error => {
    throw await explainDamage(project.id, mirrorPath, error, run.cancellation.signal)
  })
  for (let start = 0; start < commits.length; start += STORED_AT_ONCE) {
    const portion = commits.slice(start, start + STORED_AT_ONCE)
    await store(run, connectionId => storeCommits(connectionId, portion, linking, changedPathsByCommitId))
  }
  return commits
}

/** The same for all commits since a time, and for the newest in any case. Lines that nobody has counted are counted. */
export async function persistMirrorHistory(
  run: SyncRun,
  project: MirroredProject,
  mirrorPath: string,
  since: string,
  linking: CommitLinking,
): Promise<number> {
  let read = 0
  for (let isOver = false; !isOver; ) {
    stopIfAsked(run)
    const query = { skip: read, limit: MIRROR_COMMITS_LIMIT }
    const commits = await persistPortion(run, project, mirrorPath, query, linking)
    read += commits.length
    isOver = commits.length < MIRROR_COMMITS_LIMIT || commits.every(({ committedAt }) => committedAt < since)
  }
  const uncounted = listCommitsWithoutLineStats(run.connection.id, project.id, since)
  for (let start = 0; start < uncounted.length; start += MIRROR_COMMITS_LIMIT) {
    stopIfAsked(run)
    const counted = await readMirrorLineStats(
      mirrorPath,
      uncounted.slice(start, start + MIRROR_COMMITS_LIMIT),
    )
    await store(run, connectionId => {
      for (const [sha, lines] of counted) updateGitCommitLineStats(connectionId, project.id, sha, lines)
    })
  }
  await store(run, () => {
    const { commitsSince = since } = getGitLabProjectFromDb(project.id) ?? {}
    const earlier = commitsSince < since ? commitsSince : since
    updateHistoryOfGitLabProject(project.id, { commitsSince: earlier, filesSince: since })
  })
  return read
}

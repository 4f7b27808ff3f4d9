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

/** A project's local copy, and how the commits that are read from it are linked to tickets. */
interface MirrorSource {
  project: Pick<GitLabProject, 'id' | 'source' | 'webUrl'>
  mirrorPath: string
  linking: CommitLinking
}

interface NewestCommits extends MirrorSource {
  /** Only commits since this time are read. */
  since?: string
  limit?: number
}

/** Reads a mirror's newest commits into the store, with the files that each changed, and says how many they were. */
export async function persistMirrorCommits(
  run: SyncRun,
  { since, limit = MIRROR_COMMITS_LIMIT, ...mirror }: NewestCommits,
): Promise<number> {
  const commits = await persistPortion(run, mirror, { since, limit })
  return commits.length
}

async function persistPortion(
  run: SyncRun,
  { project, mirrorPath, linking }: MirrorSource,
  query: MirrorQuery,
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

interface History extends MirrorSource {
  since: string
}

/**
 * Reads all of a mirror's commits since a time into the store, and its newest ones in any case, and says how many they
 * were. Also counts the lines of those commits for which nobody has done so.
 */
export async function persistMirrorHistory(run: SyncRun, { since, ...mirror }: History): Promise<number> {
  const { project } = mirror
  let commitsRead = 0
  for (let isOver = false; !isOver; ) {
    stopIfAsked(run)
    const commits = await persistPortion(run, mirror, { skip: commitsRead, limit: MIRROR_COMMITS_LIMIT })
    commitsRead += commits.length
    isOver = commits.length < MIRROR_COMMITS_LIMIT || commits.every(({ committedAt }) => committedAt < since)
  }
  await countMissingLines(run, mirror, since)
  await store(run, () => {
    const { commitsSince = since } = getGitLabProjectFromDb(project.id) ?? {}
    const earlier = commitsSince < since ? commitsSince : since
    updateHistoryOfGitLabProject(project.id, { commitsSince: earlier, filesSince: since })
  })
  return commitsRead
}

async function countMissingLines(
  run: SyncRun,
  { project, mirrorPath }: MirrorSource,
  since: string,
): Promise<void> {
  const uncounted = listCommitsWithoutLineStats(run.connection.id, project.id, since)
  for (let start = 0; start < uncounted.length; start += MIRROR_COMMITS_LIMIT) {
    stopIfAsked(run)
    const shas = uncounted.slice(start, start + MIRROR_COMMITS_LIMIT)
    const counted = await readMirrorLineStats(mirrorPath, shas)
    await store(run, connectionId => {
      for (const [sha, lines] of counted) updateGitCommitLineStats(connectionId, project.id, sha, lines)
    })
  }
}

import type { GitLabProject } from '../../../shared/gitlabProjects'
import { type SyncRun, store } from '../../sync/run'
import { type CommitLinking, storeCommits } from '../storeCommits'
import { ingestCommitsFromMirror } from './ingestCommitsFromMirror'

export const MIRROR_COMMITS_LIMIT = 500

/** Reads a mirror's newest commits into the store, with the files that each changed, and says how many they were. */
export async function persistMirrorCommits(
  run: SyncRun,
  project: Pick<GitLabProject, 'id' | 'source' | 'webUrl'>,
  mirrorPath: string,
  since: string | undefined,
  linking: CommitLinking,
): Promise<number> {
  const read = { since, limit: MIRROR_COMMITS_LIMIT }
  const { commits, changedPathsByCommitId } = await ingestCommitsFromMirror(
    run.connection,
    project,
    mirrorPath,
    read,
  )
  if (commits.length)
    await store(run, connectionId => storeCommits(connectionId, commits, linking, changedPathsByCommitId))
  return commits.length
}

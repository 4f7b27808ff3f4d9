import type { GitLabProject } from '../../../shared/gitlab/gitlabProjects'
import { type SyncRun, store } from '../../sync/run'
import { type CommitLinking, storeCommits } from '../storeCommits'
import { explainDamage } from './explainDamage'
import { ingestCommitsFromMirror } from './ingestCommitsFromMirror'

export const MIRROR_COMMITS_LIMIT = 500
const STORED_AT_ONCE = 100

/** Reads a mirror's newest commits into the store, with the files that each changed, and says how many they were. */
export async function persistMirrorCommits(
  run: SyncRun,
  project: Pick<GitLabProject, 'id' | 'source' | 'webUrl'>,
  mirrorPath: string,
  since: string | undefined,
  linking: CommitLinking,
  limit = MIRROR_COMMITS_LIMIT,
): Promise<number> {
  const read = ingestCommitsFromMirror(run.connection, project, mirrorPath, { since, limit })
  const { commits, changedPathsByCommitId } = await read.catch(async error => {
    throw await explainDamage(project.id, mirrorPath, error)
  })
  for (let start = 0; start < commits.length; start += STORED_AT_ONCE) {
    const portion = commits.slice(start, start + STORED_AT_ONCE)
    await store(run, connectionId => storeCommits(connectionId, portion, linking, changedPathsByCommitId))
  }
  return commits.length
}

import { subtractOverlap } from '../../http/subtractOverlap'
import { type GitLabProjectRecord, getGitCommitSyncStatsForProject } from '../../store/gitlab/gitlabProjects'
import { deleteSyncMetadata, getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'

/** What changed shortly before a cursor's time is read again. */
export const INCREMENTAL_SYNC_OVERLAP_MS = 600_000
/** GitLab moves a project's last activity at most once in this time. */
const ACTIVITY_STEP_MS = 3_600_000

/** A project's part in one run. */
export interface ProjectReading {
  project: GitLabProjectRecord
  /** By GitLab's clock. */
  beganAt: string
  /** Commits from here on are read to the last; the newest of the whole history when absent. */
  since?: string
  /** Of the commits that the run added. */
  earliestAdded?: string
  isWhole: boolean
}

/** The last reading of a project that left out nothing. */
interface WholeReading {
  beganAt: string
  /** How many commits were stored at its end. */
  commitCount: number
}

const wholeReadingScope = (projectId: string) => `gitlab-reading:${projectId}`

export function noteWholeReading(connectionId: string, { project, beganAt }: ProjectReading): void {
  const { commitCount } = getGitCommitSyncStatsForProject(project.id)
  saveSyncMetadata(connectionId, 'gitlab', wholeReadingScope(project.id), { beganAt, commitCount })
}

/** Nothing can have happened in it since it was last read, and none of its commits was deleted here. */
export function isGitLabProjectIdle(
  connectionId: string,
  { id, lastActivityAt }: GitLabProjectRecord,
): boolean {
  const last = getSyncMetadata<WholeReading>(connectionId, wholeReadingScope(id))
  if (!last || !lastActivityAt) return false
  return (
    Date.parse(last.beganAt) - Date.parse(lastActivityAt) >= ACTIVITY_STEP_MS &&
    getGitCommitSyncStatsForProject(id).commitCount >= last.commitCount
  )
}

/** The newest stored commit, or else the commit cursor, less some minutes. Nothing for a project without either. */
export function sinceForCommitSync({ id, lastSyncedAt }: GitLabProjectRecord): string | undefined {
  const newest = getGitCommitSyncStatsForProject(id).latestCommittedAt ?? lastSyncedAt
  return newest && subtractOverlap(newest, INCREMENTAL_SYNC_OVERLAP_MS)
}

/** Where a reading began that didn't come to its end; without a time, it was of the whole history. */
interface InterruptedReading {
  since?: string
}

const interruptedScope = (projectId: string) => `gitlab-interrupted:${projectId}`

/** What an interrupted reading left out is read now, although newer commits are stored already. */
export function beginOfReading(connectionId: string, project: GitLabProjectRecord): string | undefined {
  const since = sinceForCommitSync(project)
  const interrupted = getSyncMetadata<InterruptedReading>(connectionId, interruptedScope(project.id))
  if (!interrupted || !since) return since
  return interrupted.since && [interrupted.since, since].sort()[0]
}

export function noteInterruption(connectionId: string, { project, since }: ProjectReading): void {
  saveSyncMetadata(connectionId, 'gitlab', interruptedScope(project.id), { since })
  deleteSyncMetadata(connectionId, wholeReadingScope(project.id))
}

export function forgetInterruption(connectionId: string, { project }: ProjectReading): void {
  deleteSyncMetadata(connectionId, interruptedScope(project.id))
}

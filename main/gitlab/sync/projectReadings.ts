import type { Site } from '../../http/accessSource'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import {
  type GitLabProjectRecord,
  getGitCommitSyncStatsForProject,
  updateHistoryOfGitLabProject,
} from '../../store/gitlab/gitlabProjects'
import { deleteSyncMetadata, getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'

/** What changed shortly before a cursor's time is read again. */
export const INCREMENTAL_SYNC_OVERLAP_MS = 600_000
/** GitLab moves a project's last activity at most once in this time. */
const ACTIVITY_STEP_MS = 3_600_000
const LATEST_CLOCK_MS = 3_600_000

/** A project's part in one run. */
export interface ProjectReading {
  project: GitLabProjectRecord
  /** By GitLab's clock. */
  beganAt: string
  /** Commits from here on are read to the last; the newest of the whole history when absent. */
  since?: string
  /** Of the commits that the run added. */
  earliestAdded?: string
  /** Of those commits, whose own history isn't stored: a branch that was pushed late lies deeper than others. */
  readonly missingParents: Set<string>
  /** All commits from then on are stored at its end. */
  commitsSince?: string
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

/** A time that was noted while this machine's clock was ahead: taken at its word, it would hide weeks of work. */
export function isStillToCome(site: Site, time: string): boolean {
  return Date.parse(time) - Date.parse(serviceTime(site)) > LATEST_CLOCK_MS
}

/** Nothing can have happened in it since it was last read, and none of its commits was deleted here. */
export function isGitLabProjectIdle(
  site: Site,
  { id, lastActivityAt, commitsSince }: GitLabProjectRecord,
): boolean {
  const last = getSyncMetadata<WholeReading>(site.connection.id, wholeReadingScope(id))
  if (!last || !lastActivityAt || isStillToCome(site, last.beganAt)) return false
  // Only an earlier version has read it.
  if (last.commitCount && commitsSince === undefined) return false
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

/** From where on something was read whose end never came; without a time, it was the whole history. */
interface Unfinished {
  since?: string
}

const unfinishedScope = (projectId: string) => `gitlab-interrupted:${projectId}`

/**
 * What an interrupted reading left out is read now, although newer commits are stored already. This one counts as
 * interrupted until its end, which may never come: the process can be killed.
 */
export function beginReading(site: Site, project: GitLabProjectRecord): ProjectReading {
  const { id: connectionId } = site.connection
  const scope = unfinishedScope(project.id)
  const since = withUnfinished(connectionId, scope, sinceForCommitSync(project))
  saveSyncMetadata(connectionId, 'gitlab', scope, { since })
  deleteSyncMetadata(connectionId, wholeReadingScope(project.id))
  return { project, beganAt: serviceTime(site), since, missingParents: new Set(), isWhole: false }
}

export function endReading(connectionId: string, reading: ProjectReading): void {
  deleteSyncMetadata(connectionId, unfinishedScope(reading.project.id))
  updateHistoryOfGitLabProject(reading.project.id, reading)
  reading.isWhole = true
}

/** The earlier of the two: having none is the earliest. */
export function withUnfinished(connectionId: string, scope: string, since?: string): string | undefined {
  const unfinished = getSyncMetadata<Unfinished>(connectionId, scope)
  if (!unfinished || !since) return since
  return unfinished.since && [unfinished.since, since].sort()[0]
}

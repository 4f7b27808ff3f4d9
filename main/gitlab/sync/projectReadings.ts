import { DAY_MS } from '../../../shared/dayMs'
import type { Site } from '../../http/accessSource'
import { serviceTime } from '../../http/serviceTime'
import { subtractOverlap } from '../../http/subtractOverlap'
import {
  type GitLabProjectRecord,
  getGitCommitSyncStatsForProject,
  updateHistoryOfGitLabProject,
} from '../../store/gitlab/gitlabProjects'
import { deleteSyncMetadata, getSyncMetadata, saveSyncMetadata } from '../../store/sync/syncMetadata'
import { syncScopes } from '../../store/sync/syncScopes'

/** What changed shortly before a cursor's time is read again. */
export const INCREMENTAL_SYNC_OVERLAP_MS = 600_000
/** GitLab moves a project's last activity at most once in this time. */
const ACTIVITY_STEP_MS = 3_600_000
/** How far this machine's clock may be ahead of GitLab's before a time that it noted is ignored. */
const LATEST_CLOCK_MS = 3_600_000
/**
 * How long checks leave a project alone that is closed to the account. It is tried again, since nothing tells that it
 * was opened.
 */
const CLOSED_PROJECT_EVERY_MS = DAY_MS

/** What became of a reading. What GitLab keeps from the account is "closed", for a day or for good. */
type Outcome = 'read' | 'closed'

/** A project's part in one run. */
export interface ProjectReading {
  project: GitLabProjectRecord
  /** When the reading began, by GitLab's clock. */
  beganAt: string
  /** All commits since this time are read. When absent, the newest of the whole history are. */
  since?: string
  /** The time of the earliest commit that the run added. */
  earliestAdded?: string
  /** Parents of the added commits that aren't stored yet: a branch that was pushed late lies deeper in the list. */
  readonly missingParents: Set<string>
  /** The time since which all commits are stored once the reading has ended. */
  commitsSince?: string
  /** What became of the project's commits. Absent until they are read to the end, which a failure may prevent. */
  commits?: Outcome
  /** What became of the project's merge requests, in the same way. */
  mergeRequests?: Outcome
}

/** The last reading of a project in which nothing failed. */
interface LastReading extends Pick<ProjectReading, 'beganAt' | 'commits' | 'mergeRequests'> {
  /** How many of the project's commits were stored when it ended. */
  commitCount: number
}

const lastReadingScope = (projectId: string) => syncScopes.reading + projectId

/** Notes how a project's reading ended. After a failure nothing is noted, so that the next check finds it unread. */
export function noteReading(connectionId: string, reading: ProjectReading): void {
  const { project, beganAt, commits, mergeRequests } = reading
  if (!commits || !mergeRequests) return
  const { commitCount } = getGitCommitSyncStatsForProject(project.id)
  const last: LastReading = { beganAt, commits, mergeRequests, commitCount }
  saveSyncMetadata(connectionId, 'gitlab', lastReadingScope(project.id), last)
}

function lastReadingOf(site: Site, { id }: GitLabProjectRecord): LastReading | undefined {
  const last = getSyncMetadata<LastReading>(site.connection.id, lastReadingScope(id))
  return last && !isStillToCome(site, last.beganAt) ? last : undefined
}

/** Whether a time was noted while this machine's clock was ahead. Taken at its word, it would hide weeks of work. */
export function isStillToCome(site: Site, time: string): boolean {
  return Date.parse(time) - Date.parse(serviceTime(site)) > LATEST_CLOCK_MS
}

/** Whether a sync may pass over a project. One that was closed to the account is tried each time. */
export function isGitLabProjectIdle(site: Site, project: GitLabProjectRecord): boolean {
  const last = lastReadingOf(site, project)
  return last?.commits === 'read' && last.mergeRequests === 'read' && isQuietSince(last, project)
}

/** Whether a check finds a project worth a sync. */
export function hasGitLabProjectNews(site: Site, project: GitLabProjectRecord): boolean {
  const last = lastReadingOf(site, project)
  if (!last) return true
  const isClosed = last.commits === 'closed' || last.mergeRequests === 'closed'
  const age = Date.parse(serviceTime(site)) - Date.parse(last.beganAt)
  if (isClosed && age >= CLOSED_PROJECT_EVERY_MS) return true
  return last.commits === 'read' && !isQuietSince(last, project)
}

/** Whether nothing can have happened in a project since it was last read, and none of its commits was deleted here. */
function isQuietSince(
  { beganAt, commitCount }: LastReading,
  { id, lastActivityAt, commitsSince }: GitLabProjectRecord,
): boolean {
  // Such a project was only read by an earlier version.
  if (commitCount && commitsSince === undefined) return false
  return (
    !!lastActivityAt &&
    Date.parse(beganAt) - Date.parse(lastActivityAt) >= ACTIVITY_STEP_MS &&
    getGitCommitSyncStatsForProject(id).commitCount >= commitCount
  )
}

/**
 * Since when a project's commits are to be read: some minutes before the newest that is stored, or before the time of
 * the last sync. Nothing for a project without either.
 */
export function sinceForCommitSync({ id, lastSyncedAt }: GitLabProjectRecord): string | undefined {
  const newest = getGitCommitSyncStatsForProject(id).latestCommittedAt ?? lastSyncedAt
  return newest && subtractOverlap(newest, INCREMENTAL_SYNC_OVERLAP_MS)
}

/** Since when commits were to be read by a reading that didn't end. Without a time, it was the whole history. */
interface Unfinished {
  since?: string
}

const unfinishedScope = (projectId: string) => `gitlab-interrupted:${projectId}`

/**
 * Begins to read a project. What an interrupted reading left out is read now, although newer commits are stored
 * already. This reading counts as interrupted until its end, which may never come: the process can be killed.
 */
export function beginReading(site: Site, project: GitLabProjectRecord): ProjectReading {
  const { id: connectionId } = site.connection
  const scope = unfinishedScope(project.id)
  const since = withUnfinished(connectionId, scope, sinceForCommitSync(project))
  saveSyncMetadata(connectionId, 'gitlab', scope, { since })
  deleteSyncMetadata(connectionId, lastReadingScope(project.id))
  return { project, beganAt: serviceTime(site), since, missingParents: new Set() }
}

export function endReading(connectionId: string, reading: ProjectReading): void {
  deleteSyncMetadata(connectionId, unfinishedScope(reading.project.id))
  updateHistoryOfGitLabProject(reading.project.id, reading)
  reading.commits = 'read'
}

/**
 * Goes back from `since` to where an unfinished reading of the scope began, if that was earlier. Nothing means the
 * whole history.
 */
export function withUnfinished(connectionId: string, scope: string, since?: string): string | undefined {
  const unfinished = getSyncMetadata<Unfinished>(connectionId, scope)
  if (!unfinished || !since) return since
  if (!unfinished.since) return undefined
  return unfinished.since < since ? unfinished.since : since
}

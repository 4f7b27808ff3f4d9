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
const LATEST_CLOCK_MS = 3_600_000
/** How often a check has a project tried again that was closed to the account: nothing tells when it is opened. */
const CLOSED_PROJECT_EVERY_MS = DAY_MS

/** What GitLab keeps from the account is "closed": for a day, or for good. */
type Outcome = 'read' | 'closed'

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
  /** Absent until its commits are read to the end, which a failure may prevent. */
  commits?: Outcome
  /** The same for its merge requests. */
  mergeRequests?: Outcome
}

/** The last reading of a project in which nothing failed. */
interface LastReading extends Pick<ProjectReading, 'beganAt' | 'commits' | 'mergeRequests'> {
  /** How many commits were stored at its end. */
  commitCount: number
}

const lastReadingScope = (projectId: string) => syncScopes.reading + projectId

/** Where something failed, nothing is noted: the next check finds the project unread. */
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

/** A time that was noted while this machine's clock was ahead: taken at its word, it would hide weeks of work. */
export function isStillToCome(site: Site, time: string): boolean {
  return Date.parse(time) - Date.parse(serviceTime(site)) > LATEST_CLOCK_MS
}

/** A sync passes over such a project. One that was closed to the account it tries each time. */
export function isGitLabProjectIdle(site: Site, project: GitLabProjectRecord): boolean {
  const last = lastReadingOf(site, project)
  return last?.commits === 'read' && last.mergeRequests === 'read' && isQuietSince(last, project)
}

/** Whether a project is worth a sync. */
export function hasGitLabProjectNews(site: Site, project: GitLabProjectRecord): boolean {
  const last = lastReadingOf(site, project)
  if (!last) return true
  const isClosed = last.commits === 'closed' || last.mergeRequests === 'closed'
  const age = Date.parse(serviceTime(site)) - Date.parse(last.beganAt)
  if (isClosed && age >= CLOSED_PROJECT_EVERY_MS) return true
  return last.commits === 'read' && !isQuietSince(last, project)
}

/** Nothing can have happened in it since then, and none of its commits was deleted here. */
function isQuietSince(
  { beganAt, commitCount }: LastReading,
  { id, lastActivityAt, commitsSince }: GitLabProjectRecord,
): boolean {
  // Only an earlier version has read it.
  if (commitCount && commitsSince === undefined) return false
  return (
    !!lastActivityAt &&
    Date.parse(beganAt) - Date.parse(lastActivityAt) >= ACTIVITY_STEP_MS &&
    getGitCommitSyncStatsForProject(id).commitCount >= commitCount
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
  deleteSyncMetadata(connectionId, lastReadingScope(project.id))
  return { project, beganAt: serviceTime(site), since, missingParents: new Set() }
}

export function endReading(connectionId: string, reading: ProjectReading): void {
  deleteSyncMetadata(connectionId, unfinishedScope(reading.project.id))
  updateHistoryOfGitLabProject(reading.project.id, reading)
  reading.commits = 'read'
}

/** The earlier of the two: having none is the earliest. */
export function withUnfinished(connectionId: string, scope: string, since?: string): string | undefined {
  const unfinished = getSyncMetadata<Unfinished>(connectionId, scope)
  if (!unfinished || !since) return since
  return unfinished.since && [unfinished.since, since].sort()[0]
}

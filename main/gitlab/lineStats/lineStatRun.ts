/*
 * Keeps the tally of a run that fills in line counts, and turns it into log entries and progress
 * of a long task. The sources of counts change one shared run object in place, and each report is
 * worked out anew from its numbers. Failures are sorted into kinds here, so that the progress can
 * name the most frequent ones.
 */
import {
  buildLongTaskProgress,
  type LongTaskProgress,
  longTaskIds,
  longTaskTitles,
} from '../../../shared/sync/longTasks'
import { logMain, summarizeError } from '../../log'
import type { GitLabProjectRecord } from '../../store/gitlab/gitlabProjects'
import type { SyncRun } from '../../sync/run'
import { classifyGitLabFailure, formatFailureSummary } from './gitlabFailures'

const MAX_LOGGED_FAILURES = 20

export interface LineStatCounts {
  /** How many commits lacked their counts at the start. */
  total: number
  updated: number
  /** Commits that GitLab has, but without line counts. */
  skipped: number
  failed: number
  /** Commits that neither GitLab nor the mirror has any more. */
  unreachable: number
  /** How many failures there were of each kind, in the order in which the kinds first came. */
  failures: Map<string, number>
  onProgress: (progress: LongTaskProgress) => void
}

export type LineStatRun = SyncRun & LineStatCounts

export function logBackfill(level: 'info' | 'warn' | 'error', message: string, detail: object): void {
  logMain(level, 'analytics.backfill', message, detail)
}

/**
 * Each commit may go into just one of these four counters. Only then does the sum reach `total`,
 * which callers compare it with to see that they are at the end.
 */
export function countDone({ updated, skipped, failed, unreachable }: LineStatCounts): number {
  return updated + skipped + failed + unreachable
}

export function showProgress(
  { onProgress }: LineStatCounts,
  progress: Pick<LongTaskProgress, 'message' | 'current' | 'total' | 'detail'> & { phase?: 'complete' },
): void {
  const taskId = longTaskIds.commitLineStats
  onProgress(buildLongTaskProgress({ taskId, title: longTaskTitles[taskId], ...progress }))
}

export function reportProgress(run: LineStatRun, project: GitLabProjectRecord, message: string): void {
  const { total, updated, failures, unreachable } = run
  // As long as nothing has failed or is unreachable there is no summary, and the line reads like
  // "quartz/shop · 12 updated".
  const detail =
    formatFailureSummary(failures, unreachable) ??
    `${project.pathWithNamespace} · ${updated.toLocaleString()} updated`
  // The bar never passes its end: with 103 done of 100, it shows 100.
  showProgress(run, { message, current: Math.min(countDone(run), total), total, detail })
}

export function recordFailure(
  run: LineStatRun,
  project: GitLabProjectRecord,
  sha: string,
  error: unknown,
): void {
  const bucket = classifyGitLabFailure(error)
  run.failed += 1
  run.failures.set(bucket, (run.failures.get(bucket) ?? 0) + 1)
  // This comes after the counting, so the 21st failure still shows in the totals but no longer in
  // the log.
  if (run.failed > MAX_LOGGED_FAILURES) return
  const { pathWithNamespace, source } = project
  const detail = {
    project: pathWithNamespace,
    projectId: source.externalId,
    bucket,
    error: summarizeError(error),
  }
  logBackfill('error', `Failed ${sha} (gitlab_api)`, detail)
}

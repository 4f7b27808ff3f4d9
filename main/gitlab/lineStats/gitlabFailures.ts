import { failedWith, ProviderAuthError, ProviderError, SyncCancelled } from '../../http/errors'

const LABELS: Record<string, string> = {
  not_found_on_gitlab: 'GitLab 404',
  rate_limited: 'rate limited',
  auth: 'auth denied',
  network: 'network',
  unknown: 'other',
}
const BUCKETS: Record<number, string> = {
  401: 'auth',
  403: 'auth',
  404: 'not_found_on_gitlab',
  429: 'rate_limited',
}

/** What kind of failure it was, for counting. */
export function classifyGitLabFailure(error: unknown): string {
  if (error instanceof ProviderError) return BUCKETS[error.status] ?? `http_${error.status}`
  if (isRefusedToken(error)) return 'auth'
  const text = error instanceof Error ? error.message : String(error)
  return /can't be reached|fetch failed|timeout|ECONNRESET/i.test(text) ? 'network' : 'unknown'
}

export function isRefusedToken(error: unknown): boolean {
  return error instanceof ProviderAuthError && !(error instanceof SyncCancelled)
}

/** Whether GitLab keeps a whole project from a good token. */
export const isRefusedProject = (error: unknown) => failedWith(error, 403)

/**
 * Names the commits that nobody has any more, then the three most frequent kinds of failure. Nothing when all went
 * well.
 */
export function formatFailureSummary(
  failureCounts: ReadonlyMap<string, number>,
  unreachable: number,
): string | undefined {
  const largest = [...failureCounts].toSorted(([, a], [, b]) => b - a).slice(0, 3)
  const parts = largest.map(([bucket, count]) => `${count.toLocaleString()} ${LABELS[bucket] ?? bucket}`)
  if (unreachable) parts.unshift(`${unreachable.toLocaleString()} not in GitLab or mirror`)
  return parts.join(' · ') || undefined
}

import type { WorkspaceSyncStatus } from '../../shared/sync'
import { parseTime } from './parseTime'

/** A sync of one provider that the user asked for is recorded as a run, and nowhere else in the status. */
export function latestSync({ lastSyncedAt, recentRuns }: WorkspaceSyncStatus): string | undefined {
  const ends = recentRuns
    .filter(({ status }) => status === 'success' || status === 'partial')
    .map(({ finishedAt }) => finishedAt)
  return [lastSyncedAt, ...ends]
    .filter(time => time !== undefined)
    .sort()
    .at(-1)
}

export function formatSyncTime(value: string | undefined): string {
  const time = parseTime(value)
  if (time === undefined) return 'never'
  return new Date(time).toLocaleString(undefined, {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })
}

/** When the next provider is due to be checked; nothing without a time still to come. */
export function nextScheduledSync(status: WorkspaceSyncStatus | undefined, now: number): number | undefined {
  const times = (status?.providers ?? []).flatMap(({ nextCheckAt }) => parseTime(nextCheckAt) ?? [])
  const due = Math.min(...times.filter(time => time > now))
  return Number.isFinite(due) ? due : undefined
}

export function formatRelativeFromNow(target: number, now: number): string {
  const minutes = Math.round((target - now) / 60_000)
  if (minutes <= 1) return 'in under a minute'
  if (minutes < 60) return `in ${minutes} min`
  const hours = Math.round(minutes / 60)
  return hours < 24 ? `in ${hours}h` : `in ${Math.round(hours / 24)}d`
}

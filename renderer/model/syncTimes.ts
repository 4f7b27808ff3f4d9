import type { WorkspaceSyncStatus } from '../../shared/sync/sync'
import { formatDateTime } from './formatDateTime'
import { parseTime } from './parseTime'

export function formatSyncTime(value: string | undefined): string {
  return value === undefined || parseTime(value) === undefined ? 'never' : formatDateTime(value)
}

/** When a provider is next checked by itself. A time that has passed counts as now: the check has begun. */
export function nextScheduledSync(status: WorkspaceSyncStatus | undefined, now: number): number | undefined {
  const due = parseTime(status?.nextCheckAt)
  return due && Math.max(due, now)
}

export function formatRelativeFromNow(target: number, now: number): string {
  const minutes = Math.round((target - now) / 60_000)
  if (minutes <= 1) return 'in under a minute'
  if (minutes < 60) return `in ${minutes} min`
  const hours = Math.round(minutes / 60)
  return hours < 24 ? `in ${hours}h` : `in ${Math.round(hours / 24)}d`
}

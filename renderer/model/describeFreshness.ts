/*
 * Turns the time of the last sync into a short label and a stale flag, measured against a present
 * that the caller passes in.
 */
import { DAY_MS } from '../../shared/dayMs'
import { parseTime } from './parseTime'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const STALE_THRESHOLD_MS = DAY_MS

export function describeFreshness(
  lastSyncedAt: string | undefined,
  now: number,
): { label: string; stale: boolean } {
  const synced = parseTime(lastSyncedAt)
  if (synced === undefined) return { label: 'never synced', stale: true }
  // A sync time that lies ahead of now counts as age 0.
  const age = Math.max(0, now - synced)
  return { label: `synced ${formatAge(age)} ago`, stale: age > STALE_THRESHOLD_MS }
}

export function formatAge(milliseconds: number): string {
  if (milliseconds < MINUTE) return 'moments'
  // The unit is chosen before rounding, so 3,580 seconds read "60m", not "1h".
  if (milliseconds < HOUR) return `${Math.round(milliseconds / MINUTE)}m`
  if (milliseconds < DAY_MS) return `${Math.round(milliseconds / HOUR)}h`
  return `${Math.round(milliseconds / DAY_MS)}d`
}

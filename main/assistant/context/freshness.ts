/*
 * Turns the last sync times of the active workspace's Jira and GitLab connections into one
 * sentence for the model. A connection that isn't connected adds no phrase, and one without a sync
 * time is named as never synced. The stale mark goes by the exact age, the text beside it by the
 * rounded one.
 */
import type { ConnectionSummary } from '../../../shared/connections/connections'
import { DAY_MS } from '../../../shared/dayMs'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'

const MINUTE_MS = 60_000
const STALE_AFTER_MS = DAY_MS

/** How old the mirrored data is, so that the model can say so. */
export function buildFreshnessLine(now: Date): string {
  const phrases = [
    describeFreshness('Jira', findConnectionForActiveWorkspace('jira'), now),
    describeFreshness('GitLab', findConnectionForActiveWorkspace('gitlab'), now),
  ].filter(phrase => phrase !== undefined)
  return phrases.length
    ? `Data freshness: ${phrases.join('; ')}. When data is stale, refresh with tools where possible or say the numbers may be out of date.`
    : 'Data freshness: no providers connected.'
}

function describeFreshness(
  label: string,
  connection: ConnectionSummary | undefined,
  now: Date,
): string | undefined {
  if (connection?.status !== 'connected') return undefined
  if (!connection.lastSyncedAt) return `${label} never synced`
  const age = now.getTime() - Date.parse(connection.lastSyncedAt)
  return `${label} synced ${formatAge(age)} ago${age > STALE_AFTER_MS ? ' (stale)' : ''}`
}

/**
 * Rounds in two steps, first to minutes and then from those to hours. At 47 h 40 min, 2860 minutes
 * become 48 hours, which is no longer below 48 and reads "2d". An age below a minute, or a
 * negative one from a clock that is behind, reads "1m".
 */
export function formatAge(ageMs: number): string {
  const minutes = Math.max(1, Math.round(ageMs / MINUTE_MS))
  if (minutes < 60) return `${minutes}m`
  const hours = Math.round(minutes / 60)
  return hours < 48 ? `${hours}h` : `${Math.round(hours / 24)}d`
}

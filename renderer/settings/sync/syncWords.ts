/*
 * Turns intervals and states of syncing into the words and choices that the settings show.
 */
import type { SyncFreshnessState } from '../../../shared/sync/sync'

export const syncCadences = [
  { value: '0', label: 'Manual only' },
  { value: '300', label: 'Normal freshness' },
  { value: '60', label: 'Aggressive freshness' },
]

/** The cadence that three intervals come nearest to: the shortest one decides. */
export function syncCadenceValue(...intervals: [jira: number, gitlab: number, confluence: number]): string {
  // A 0 means that a provider isn't synced by itself, so it must not win as the shortest. With
  // 900, 0 and 0 the result is 900, which reads as '300'. If nothing is left, Math.min gives
  // Infinity.
  const shortest = Math.min(...intervals.filter(seconds => seconds > 0))
  if (shortest === Number.POSITIVE_INFINITY) return '0'
  return shortest <= 60 ? '60' : '300'
}

export function syncStatusLabel(freshness: SyncFreshnessState | undefined): string {
  return freshness ? inWords(freshness) : 'Sync status'
}

export function inWords(value: string): string {
  return value.replaceAll('_', ' ')
}

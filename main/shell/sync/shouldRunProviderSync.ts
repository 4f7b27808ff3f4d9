import type { SyncFreshness } from '../../../shared/sync'

/** Whether a sync has anything to do, going by what a check found. */
export function shouldRunProviderSync(freshness: SyncFreshness | undefined, force = false): boolean {
  if (!freshness) return false
  if (force) return freshness.freshness !== 'needs_attention'
  if (freshness.freshness !== 'unknown') return freshness.freshness === 'changes_available'
  const { connected, selectedProjects, spaces } = freshness.pendingSummary
  return connected !== false && selectedProjects !== 0 && spaces !== 0
}

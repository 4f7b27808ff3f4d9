/*
 * Runs a probe for one provider and turns what it throws into a stored warning, so that callers
 * get a freshness or undefined for a failed probe.
 */
import type { ConnectionSummary } from '../../../shared/connections'
import type { SyncFreshness, SyncProviderId } from '../../../shared/sync'
import { SyncCancelled } from '../../http/errors'
import { storeProbe, wholeProvider } from './freshnessMarks'

interface ProbeScope {
  workspaceId: string
  providerId: SyncProviderId
  lastCheckedAt: string
}

/** A failed check becomes a warning, unless it was a sync's cancellation that cut it short. */
export async function probeOrWarn(
  connection: ConnectionSummary,
  { workspaceId, providerId, lastCheckedAt }: ProbeScope,
  probe: () => Promise<SyncFreshness | undefined>,
): Promise<SyncFreshness | undefined> {
  try {
    // The await matters: returning the bare promise would let its rejection slip past the catch
    // below.
    return await probe()
  } catch (error) {
    if (error instanceof SyncCancelled) return undefined
    // Stored under the connection's id and for the whole provider.
    return storeProbe(connection.id, {
      ...wholeProvider(workspaceId, providerId),
      freshness: 'needs_attention',
      lastCheckedAt,
      errorMessage: error instanceof Error ? error.message : 'Unable to check sync freshness.',
    })
  }
}

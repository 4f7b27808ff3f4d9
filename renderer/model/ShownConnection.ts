import type { ConnectionSummary } from '../../shared/connections/connections'

export interface ShownConnection extends ConnectionSummary {
  /** Syncs through it fail, though its credentials may be fine. */
  syncFails?: boolean
  /** The reason for the failure, where it is known. */
  syncFailure?: string
}

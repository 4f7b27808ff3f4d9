import type { ConnectionSummary } from '../../shared/connections/connections'

export interface ShownConnection extends ConnectionSummary {
  /** Its credentials may be fine, but what it is there for doesn't arrive. */
  syncFails?: boolean
  /** Why, where that is known. */
  syncFailure?: string
}

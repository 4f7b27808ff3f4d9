import type { z } from 'zod'
import type { ConnectionSummary } from '../../shared/connections/connections'
import type { PushedEvent } from '../../shared/request'
import type { SyncFreshness, SyncProviderId, SyncRunStatus, SyncSummary } from '../../shared/sync/sync'
import type { SyncCancellation } from './syncRegistry'

/** What a check found out. With a scope, it is about that part of the provider alone. */
export type Finding = Pick<SyncFreshness, 'lastSyncedAt' | 'pendingSummary'> &
  Partial<Pick<SyncFreshness, 'scopeType' | 'scopeKey'>> & {
    freshness: 'unknown' | 'up_to_date' | 'changes_available'
  }

interface SyncOutcome {
  status: SyncRunStatus
  summary: SyncSummary
  lastSyncedAt?: string
}

/** Tells the page how far a sync is. */
export type Tell = <Progress extends z.ZodType>(
  event: PushedEvent<string, Progress>,
  progress: z.input<Progress>,
) => void

/** How a service is kept fresh, always for the active workspace. Every service brings one, and all are run alike. */
export interface ProviderSync {
  providerId: Exclude<SyncProviderId, 'all'>
  /** True while the user has left out everything that there is to sync. */
  isResting?(connection: ConnectionSummary): boolean
  /**
   * What is still missing once a sync has ended: another text as soon as some of it is there, and nothing when all is.
   */
  whatIsMissing?(connection: ConnectionSummary): string | undefined
  /**
   * How long after a sync the next one begins without news, for a service whose check can't tell of all that is new. A
   * person who asks for one gets it at once.
   */
  longestRestMs?: number
  /** Cheap: it only asks whether there is anything to sync. Nothing where the site doesn't have the service. */
  check(connection: ConnectionSummary): Promise<Finding | undefined>
  run(cancellation: SyncCancellation, tell: Tell): Promise<SyncOutcome>
}

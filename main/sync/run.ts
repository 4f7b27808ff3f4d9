import type { ConnectionSummary } from '../../shared/connections/connections'
import type { AccessSource } from '../http/accessSource'
import { SyncCancelled } from '../http/errors'
import { mapConcurrent } from '../http/mapConcurrent'
import type { ProviderReadAccess } from '../http/providerAccess'
import { getConnectionFromDb } from '../store/connections/connections'
import { inTransaction } from '../store/database'
import { nextTurn } from '../store/nextTurn'
import type { SyncCancellation } from './syncRegistry'

const ITEMS_AT_ONCE = 4

/** One run of a provider's mirror, which all of its phases share. Each provider adds its own counters. */
export interface SyncRun {
  /** The connection as it was stored when the last request went out. */
  connection: ConnectionSummary
  /** Asked before every request, since a lease runs out and the connection may change while the run goes on. */
  readonly access: AccessSource
  readonly cancellation: SyncCancellation
  /** In the order in which they were raised. */
  readonly warnings: string[]
  /** True once a phase has stopped before its end. */
  cancelled: boolean
  /** The connection was removed or replaced, or a failure ends the run: nothing more is asked for or stored. */
  isOver: boolean
}

export function beginRun<Counters extends object>(
  connection: ConnectionSummary,
  resolveAccess: (connection: ConnectionSummary) => ProviderReadAccess | Promise<ProviderReadAccess>,
  cancellation: SyncCancellation,
  counters: Counters,
): SyncRun & Counters {
  const run: SyncRun & Counters = {
    ...counters,
    connection,
    access: () => {
      run.connection = requireStoredConnection(run)
      return resolveAccess(run.connection)
    },
    cancellation,
    warnings: [],
    cancelled: false,
    isOver: false,
  }
  return run
}

export function hasToStop({ cancellation, isOver }: SyncRun): boolean {
  return cancellation.cancelled || isOver
}

/** To be called before each page. */
export function stopIfAsked(run: SyncRun): void {
  if (hasToStop(run)) throw new SyncCancelled()
}

/**
 * Runs a step of the sync. What fails because the run has to stop is no failure: it yields nothing, and the run counts
 * as cancelled.
 */
export async function unlessStopped<Result>(
  run: SyncRun,
  step: () => Promise<Result>,
): Promise<Result | undefined> {
  try {
    stopIfAsked(run)
    return await step()
  } catch (error) {
    if (!hasToStop(run)) {
      run.isOver = true
      throw error
    }
    run.cancelled = true
    return undefined
  }
}

/**
 * Runs a step that stores something even after a cancellation. It yields nothing only when the connection has gone, and
 * the run then counts as cancelled.
 */
export async function unlessOver<Result>(
  run: SyncRun,
  step: () => Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await step()
  } catch (error) {
    if (!run.isOver) throw error
    run.cancelled = true
    return undefined
  }
}

/** A phase's work on its items, a few at a time. */
export function workOn<Item, Result>(
  run: SyncRun,
  items: readonly Item[],
  work: (item: Item, index: number) => Promise<Result>,
  atOnce = ITEMS_AT_ONCE,
): Promise<(Result | undefined)[]> {
  return mapConcurrent(items, atOnce, (item, index) => unlessStopped(run, () => work(item, index)))
}

/** Notes a failure that the run survives. One that comes from stopping is passed on instead. */
export function warnOfFailure(run: SyncRun, what: string, error: unknown): void {
  if (hasToStop(run)) throw error
  run.warnings.push(`${what}: ${(error instanceof Error && error.message) || 'unknown error'}`)
}

/** Every write of a phase goes through here, so that nothing is stored under a connection that has gone. */
export async function store<Result>(run: SyncRun, write: (connectionId: string) => Result): Promise<Result> {
  await nextTurn()
  return inTransaction(() => write(requireStoredConnection(run).id))
}

function requireStoredConnection(run: SyncRun): ConnectionSummary {
  const stored = run.isOver ? undefined : getConnectionFromDb(run.connection.id)
  if (stored) return stored
  run.isOver = true
  throw new SyncCancelled()
}

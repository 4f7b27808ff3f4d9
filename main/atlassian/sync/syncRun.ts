import type { ConnectionSummary } from '../../../shared/connections'
import type { Project } from '../../../shared/jiraProjects'
import type { JiraSyncProgress } from '../../../shared/jiraSync'
import type { AccessSource } from '../../http/accessSource'
import { SyncCancelled } from '../../http/errors'
import { mapConcurrent } from '../../http/mapConcurrent'
import { getConnectionFromDb } from '../../store/connections/connections'
import { inTransaction } from '../../store/database'
import { nextTurn } from '../../store/nextTurn'
import type { SyncCancellation } from '../../sync/syncRegistry'
import { resolveAtlassianReadAccess } from '../readAccess'
import { createSyncProgressReporter, type SyncProgressReporter } from './progressReporter'

const JIRA_PROJECT_CONCURRENCY = 4

/** One run of the Jira mirror, which all of its phases share. */
export interface JiraSyncRun {
  /** As it was stored when the last request went out. */
  connection: ConnectionSummary
  /** Asked before every request, since a lease runs out and the connection may change while the run goes on. */
  readonly access: AccessSource
  readonly cancellation: SyncCancellation
  readonly progress: SyncProgressReporter
  /** In the order in which they were raised. */
  readonly warnings: string[]
  selectedProjects: Project[]
  /** How many tickets each project has, by its id: Jira's estimate as the run began. */
  readonly ticketCounts: Map<string, number>
  pagesSynced: number
  ticketsSynced: number
  /** True once a phase has stopped before its end. */
  cancelled: boolean
  /** The connection was removed or replaced, or a failure ends the run: nothing more is asked for or stored. */
  isOver: boolean
}

export function beginRun(
  connection: ConnectionSummary,
  cancellation: SyncCancellation,
  onProgress?: (progress: JiraSyncProgress) => void,
): JiraSyncRun {
  const run: JiraSyncRun = {
    connection,
    access: () => {
      run.connection = requireStoredConnection(run)
      return resolveAtlassianReadAccess(run.connection, 'jira-read')
    },
    cancellation,
    progress: createSyncProgressReporter(onProgress),
    warnings: [],
    selectedProjects: [],
    ticketCounts: new Map(),
    pagesSynced: 0,
    ticketsSynced: 0,
    cancelled: false,
    isOver: false,
  }
  return run
}

export function hasToStop({ cancellation, isOver }: JiraSyncRun): boolean {
  return cancellation.cancelled || isOver
}

/** To be called before each page. */
export function stopIfAsked(run: JiraSyncRun): void {
  if (hasToStop(run)) throw new SyncCancelled()
}

/** What fails because the run has to stop is no failure: it yields nothing, and the run counts as cancelled. */
export async function unlessStopped<Result>(
  run: JiraSyncRun,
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

/** The same for what is stored even after a cancellation, as long as the connection is there. */
export async function unlessOver<Result>(
  run: JiraSyncRun,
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

/** A phase's work on its items, four at a time. */
export function workOn<Item, Result>(
  run: JiraSyncRun,
  items: readonly Item[],
  work: (item: Item) => Promise<Result>,
): Promise<(Result | undefined)[]> {
  return mapConcurrent(items, JIRA_PROJECT_CONCURRENCY, item => unlessStopped(run, () => work(item)))
}

/** Notes a failure that the run survives. One that comes from stopping is passed on instead. */
export function warnOfFailure(run: JiraSyncRun, what: string, error: unknown): void {
  if (hasToStop(run)) throw error
  run.warnings.push(`${what}: ${(error instanceof Error && error.message) || 'unknown error'}`)
}

/** Every write of a phase goes through here, so that nothing is stored under a connection that has gone. */
export async function store<Result>(
  run: JiraSyncRun,
  write: (connectionId: string) => Result,
): Promise<Result> {
  await nextTurn()
  return inTransaction(() => write(requireStoredConnection(run).id))
}

function requireStoredConnection(run: JiraSyncRun): ConnectionSummary {
  const stored = run.isOver ? undefined : getConnectionFromDb(run.connection.id)
  if (stored) return stored
  run.isOver = true
  throw new SyncCancelled()
}

interface RunReport {
  phase: JiraSyncProgress['phase']
  message: string
  /** The id of the project that it is about. */
  projectId?: string
  setupTick?: boolean
}

export function report(run: JiraSyncRun, { phase, message, projectId, setupTick }: RunReport): void {
  const { pagesSynced, ticketsSynced, selectedProjects } = run
  const index = selectedProjects.findIndex(({ id }) => id === projectId)
  const projectKey = selectedProjects[index]?.key
  run.progress.report(
    {
      phase,
      message,
      ...(projectKey !== undefined && { projectKey, projectIndex: index + 1 }),
      ...(projectId !== undefined && { projectTotal: selectedProjects.length }),
      pagesSynced,
      ticketsSynced,
    },
    { setupTick },
  )
}

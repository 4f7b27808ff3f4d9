import { setMaxListeners } from 'node:events'
import { SYNC_ALREADY_RUNNING, type SyncProviderId } from '../../shared/sync/sync'
import { backgroundSignal, inBackground } from '../http/background'

/** What a running sync looks at between its steps. Its requests end with the signal by themselves. */
export interface SyncCancellation {
  readonly cancelled: boolean
  readonly signal: AbortSignal
  abort(): void
}

/** What goes on in the background for each workspace: syncs, checks, and what runs several of them. */
const underWay = new Map<string, Set<SyncCancellation>>()

/** Runs `work` in the background. It ends when the workspace's syncs are cancelled. */
export async function cancellable<Result>(
  workspaceId: string,
  work: (cancellation: SyncCancellation) => Promise<Result>,
): Promise<Result> {
  const cancellation = createCancellation()
  const others = underWay.get(workspaceId) ?? new Set()
  underWay.set(workspaceId, others.add(cancellation))
  try {
    return await inBackground(cancellation.signal, () => work(cancellation))
  } finally {
    others.delete(cancellation)
  }
}

/** False when nothing was under way. `spared` goes on, unless it began within something else. */
export function cancelWorkspaceSyncs(workspaceId: string, spared?: SyncCancellation): boolean {
  const cancellations = [...(underWay.get(workspaceId) ?? [])].filter(each => each !== spared)
  for (const cancellation of cancellations) cancellation.abort()
  return cancellations.length > 0
}

export const syncSlots = {
  jira: createSlots('Jira'),
  confluence: createSlots('Confluence'),
  gitlab: createSlots('GitLab'),
} satisfies Record<Exclude<SyncProviderId, 'all'>, unknown>

/**
 * Cancels the Jira sync, and with it "Sync now", whatever that is doing, and what is read of Confluence. A GitLab sync
 * that was begun by itself goes on.
 */
export function cancelJiraSync(workspaceId: string): boolean {
  return cancelWorkspaceSyncs(workspaceId, syncSlots.gitlab.find(workspaceId))
}

export const { during: withJiraSyncSlot } = syncSlots.jira
export const { during: withGitLabSyncSlot, cancel: cancelGitLabSync } = syncSlots.gitlab

/** One sync of a provider at a time in each workspace. */
function createSlots(provider: string) {
  const running = new Map<string, SyncCancellation>()
  return {
    isTaken: (workspaceId: string) => running.has(workspaceId),
    find: (workspaceId: string) => running.get(workspaceId),

    /** `run` has to contain all that can fail, the recording of the sync included. */
    async during<Result>(
      workspaceId: string,
      run: (cancellation: SyncCancellation) => Promise<Result>,
    ): Promise<Result> {
      if (running.has(workspaceId)) throw new Error(`A ${provider} ${SYNC_ALREADY_RUNNING}`)
      return cancellable(workspaceId, async cancellation => {
        running.set(workspaceId, cancellation)
        try {
          return await run(cancellation)
        } finally {
          running.delete(workspaceId)
        }
      })
    },

    /** The sync keeps its slot until it has noticed. False when none was running. */
    cancel(workspaceId: string): boolean {
      const cancellation = running.get(workspaceId)
      cancellation?.abort()
      return cancellation !== undefined
    },
  }
}

/**
 * Makes a cancellation, which needs no slot: there is work outside of a sync, too. What begins within other work in the
 * background ends with that.
 */
export function createCancellation(): SyncCancellation {
  const controller = new AbortController()
  const outer = backgroundSignal()
  const signal = outer ? AbortSignal.any([outer, controller.signal]) : controller.signal
  // Dozens of requests may wait for the end of a rate limit, which Node.js would take for a leak.
  setMaxListeners(0, signal)
  return {
    get cancelled() {
      return signal.aborted
    },
    signal,
    abort: () => controller.abort(),
  }
}

/** What a running sync looks at between its steps, and what its requests carry. */
export interface SyncCancellation {
  cancelled: boolean
  readonly signal: AbortSignal
  abort(): void
}

type RunningSyncs = Map<string, SyncCancellation>

const jiraSyncByWorkspace: RunningSyncs = new Map()
const gitlabSyncByWorkspace: RunningSyncs = new Map()
let activeWorkspaceId: (() => string) | undefined

export const {
  begin: beginJiraSync,
  end: endJiraSync,
  during: withJiraSyncSlot,
  get: getJiraSyncCancellation,
  cancel: cancelJiraSync,
  activeSignal: activeJiraSyncSignal,
} = syncSlots('Jira', jiraSyncByWorkspace)

export const {
  begin: beginGitLabSync,
  end: endGitLabSync,
  during: withGitLabSyncSlot,
  get: getGitLabSyncCancellation,
  cancel: cancelGitLabSync,
  activeSignal: activeGitLabSyncSignal,
} = syncSlots('GitLab', gitlabSyncByWorkspace)

export function cancelWorkspaceSyncs(workspaceId: string): void {
  cancelJiraSync(workspaceId)
  cancelGitLabSync(workspaceId)
}

export function registerActiveWorkspaceIdProvider(provider: () => string): void {
  activeWorkspaceId = provider
}

/** One sync of a provider at a time in each workspace. Whoever begins one ends it, however it went. */
function syncSlots(provider: string, running: RunningSyncs) {
  function begin(workspaceId: string): SyncCancellation {
    if (running.has(workspaceId)) throw new Error(`A ${provider} sync is already running for this workspace.`)
    const cancellation = createCancellation()
    running.set(workspaceId, cancellation)
    return cancellation
  }

  function end(workspaceId: string): void {
    running.delete(workspaceId)
  }

  /** Begins and ends around `run`, which takes in all that can fail: recording the sync, too. */
  async function during<Result>(
    workspaceId: string,
    run: (cancellation: SyncCancellation) => Promise<Result>,
  ): Promise<Result> {
    const cancellation = begin(workspaceId)
    try {
      return await run(cancellation)
    } finally {
      end(workspaceId)
    }
  }

  function get(workspaceId: string): SyncCancellation | undefined {
    return running.get(workspaceId)
  }

  /** The sync keeps its slot until it has noticed. False when none was running. */
  function cancel(workspaceId: string): boolean {
    const cancellation = running.get(workspaceId)
    if (!cancellation) return false
    cancellation.cancelled = true
    cancellation.abort()
    return true
  }

  /** For every request to the provider, whichever code makes it: cancelling the sync stops it too. */
  function activeSignal(): AbortSignal | undefined {
    const workspaceId = safeActiveWorkspaceId()
    return workspaceId === undefined ? undefined : running.get(workspaceId)?.signal
  }

  return { begin, end, during, get, cancel, activeSignal }
}

/** One that no slot holds is for work outside of a sync. */
export function createCancellation(): SyncCancellation {
  const controller = new AbortController()
  return { cancelled: false, signal: controller.signal, abort: () => controller.abort() }
}

/** A request goes out without a signal rather than failing because the workspace can't be told. */
function safeActiveWorkspaceId(): string | undefined {
  try {
    return activeWorkspaceId?.()
  } catch {
    return undefined
  }
}

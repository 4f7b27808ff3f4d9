import { logMain } from '../../log'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { inWorkspace } from '../../store/workspaces/workspaceContext'
import { drainEmbeddingBacklog } from './embeddingBacklog'

const DEBOUNCE_MS = 2000

/** The next drain of each workspace whose sync has just ended. */
const armed = new Map<string, NodeJS.Timeout>()
/** The workspaces that embed now. None waits for another one's gateway. */
const running = new Set<string>()

/** Embeds in the background what a sync has brought: once for several that end close together. */
export function scheduleEmbeddingDrain(delayMs = DEBOUNCE_MS): void {
  arm(getActiveWorkspaceId(), delayMs)
}

function arm(workspaceId: string, delayMs: number): void {
  clearTimeout(armed.get(workspaceId))
  const timer = setTimeout(() => {
    armed.delete(workspaceId)
    if (running.has(workspaceId)) arm(workspaceId, delayMs)
    else void drainInBackground(workspaceId)
  }, delayMs)
  armed.set(workspaceId, timer.unref())
}

async function drainInBackground(workspaceId: string): Promise<void> {
  running.add(workspaceId)
  try {
    const drained = await inWorkspace(workspaceId, drainEmbeddingBacklog)
    if (drained.embedded || drained.failed)
      logMain('info', 'embeddings.drain', 'Background embedding drain finished', drained)
  } catch {
    // The next drain meets the same backlog.
  } finally {
    running.delete(workspaceId)
  }
}

/** A sync that people ask for, with a drain after it: however the sync ends, it may have brought something. */
export function thenEmbed<Arguments extends unknown[], Result>(
  sync: (...args: Arguments) => Promise<Result>,
): (...args: Arguments) => Promise<Result> {
  return (...args) => sync(...args).finally(() => scheduleEmbeddingDrain())
}

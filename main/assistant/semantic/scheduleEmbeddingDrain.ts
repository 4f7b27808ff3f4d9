import { logMain } from '../../log'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { drainEmbeddingBacklog } from './embeddingBacklog'

const DEBOUNCE_MS = 2000

/** One for each workspace whose sync has just ended. */
const armed = new Map<string, NodeJS.Timeout>()
let isRunning = false

/** Embeds in the background what a sync has brought: once for several that end close together. */
export function scheduleEmbeddingDrain(delayMs = DEBOUNCE_MS): void {
  const workspaceId = getActiveWorkspaceId()
  clearTimeout(armed.get(workspaceId))
  const timer = setTimeout(() => {
    armed.delete(workspaceId)
    if (isRunning) scheduleEmbeddingDrain(delayMs)
    else void drainInBackground()
  }, delayMs)
  armed.set(workspaceId, timer.unref())
}

async function drainInBackground(): Promise<void> {
  isRunning = true
  try {
    const drained = await drainEmbeddingBacklog()
    if (drained.embedded || drained.failed)
      logMain('info', 'embeddings.drain', 'Background embedding drain finished', drained)
  } catch {
    // The next drain meets the same backlog.
  } finally {
    isRunning = false
  }
}

/** For a sync that people ask for: however it ends, it may have brought something. */
export function thenEmbed<Arguments extends unknown[], Result>(
  sync: (...args: Arguments) => Promise<Result>,
): (...args: Arguments) => Promise<Result> {
  return (...args) => sync(...args).finally(() => scheduleEmbeddingDrain())
}

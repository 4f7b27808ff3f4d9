import { DEFAULT_THEMES } from '@pierre/diffs'
import { getOrCreateWorkerPoolSingleton } from '@pierre/diffs/worker'
import workerAddress from '@pierre/diffs/worker/worker-portable.js?url'

/** Below this a diff is coloured sooner than a worker could answer, and so without a grey moment before. */
const SMALL_DIFF = 6000

/**
 * Colour large diffs beside the page, so that it scrolls meanwhile. A window that answers the page's requests by
 * itself does not see those of a worker: its script is fetched here.
 */
async function startDiffWorkers() {
  const script = await fetch(workerAddress).then(reply => reply.blob())
  const address = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }))
  return getOrCreateWorkerPoolSingleton({
    poolOptions: {
      workerFactory: () => new Worker(address),
      poolSize: 2,
      mainThreadMaxCharacters: SMALL_DIFF,
    },
    highlighterOptions: { theme: DEFAULT_THEMES, lineDiffType: 'word' },
  })
}

/** Without workers the page colours everything itself. */
export const diffWorkers = await startDiffWorkers().catch(() => undefined)

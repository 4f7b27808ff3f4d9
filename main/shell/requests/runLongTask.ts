/*
 * Runs a task in the background and sends its progress to one window as events. The task gets a
 * function for reporting progress and returns its result through here; a failure is shown as a
 * last progress event and then thrown on to the caller.
 */
import type { AppWindow } from '../../../platform'
import {
  buildLongTaskProgress,
  type LongTaskId,
  type LongTaskProgress,
  longTaskEvents,
  longTaskTitles,
} from '../../../shared/sync/longTasks'
import { inBackground } from '../../http/background'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { progressOf } from '../workspaces/shownWorkspace'

/** Shows the window that asked how a task goes on. A task that fails ends its banner with the reason. */
export async function runLongTask<Result>(
  taskId: LongTaskId,
  caller: AppWindow,
  unknownFailure: string,
  task: (onProgress: (progress: LongTaskProgress) => void) => Promise<Result>,
): Promise<Result> {
  // The workspace is fixed at the start, so later progress belongs to it even after a switch.
  const tell = progressOf(getActiveWorkspaceId(), [caller])
  const show = (progress: LongTaskProgress) => tell(longTaskEvents.longTaskProgress, progress)
  try {
    // The signal is never aborted, since nothing keeps its controller: the task can't be cancelled
    // through it.
    return await inBackground(new AbortController().signal, () => task(show))
  } catch (error) {
    // The fallback serves both for thrown values that aren't errors and for errors whose message
    // is empty.
    const message = (error instanceof Error && error.message) || unknownFailure
    const title = longTaskTitles[taskId]
    show(buildLongTaskProgress({ taskId, title, message, phase: 'error', current: 0, total: 1 }))
    // Thrown again so that the request fails as well, besides the event.
    throw error
  }
}

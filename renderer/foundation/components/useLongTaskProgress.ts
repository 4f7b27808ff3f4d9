import { useCallback, useEffect, useState } from 'react'
import type { LongTaskId, LongTaskProgress } from '../../../shared/sync/longTasks'

/** The latest progress of one long task that arrived while the view is shown, until it is cleared. */
export function useLongTaskProgress(taskId: LongTaskId) {
  const [latest, setLatest] = useState<LongTaskProgress>()
  useEffect(
    () =>
      window.quartzMill.onLongTaskProgress(record => {
        if (record.taskId === taskId) setLatest(record)
      }),
    [taskId],
  )
  const clearProgress = useCallback(() => setLatest(undefined), [])
  return { progress: latest?.taskId === taskId ? latest : undefined, clearProgress }
}

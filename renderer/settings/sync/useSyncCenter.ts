import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { SyncRun, WorkspaceSyncStatus } from '../../../shared/sync'

const RUNS_SHOWN = 10

/** The sync status of one workspace, kept up to date, with its latest runs. */
export function useSyncCenter(workspaceId: string, onSyncNow: () => Promise<boolean>) {
  const [status, setStatus] = useState<WorkspaceSyncStatus>()
  const [runs, setRuns] = useState<SyncRun[]>([])
  const [loading, setLoading] = useState(false)
  const [failed, setFailed] = useState(false)
  const newest = useRef(0)

  /** Shows what is read, unless something newer was asked for or told meanwhile. */
  async function read(ask: () => Promise<[WorkspaceSyncStatus, SyncRun[]]>) {
    const turn = ++newest.current
    const [readStatus, readRuns] = await ask()
    if (turn !== newest.current) return
    setStatus(readStatus)
    setRuns(readRuns)
  }

  async function refresh() {
    setLoading(true)
    try {
      await read(() =>
        Promise.all([window.quartzMill.getSyncStatus(), window.quartzMill.listSyncRuns(RUNS_SHOWN)]),
      )
      setFailed(false)
    } catch {
      setFailed(true)
    } finally {
      setLoading(false)
    }
  }

  /** The status that it leads to is pushed. */
  const syncNow = async () => setFailed(!(await onSyncNow()))

  const start = useEffectEvent(refresh)
  const takePushed = useEffectEvent((pushed: WorkspaceSyncStatus) => {
    if (pushed.workspaceId !== workspaceId) return
    setStatus(pushed)
    read(async () => [pushed, await window.quartzMill.listSyncRuns(RUNS_SHOWN)]).catch(() => {})
  })
  useEffect(() => {
    void start()
    return window.quartzMill.onSyncStatusChanged(pushed => takePushed(pushed))
  }, [])

  return { status, runs, loading, failed, refresh, syncNow }
}

import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { SyncRun, WorkspaceSyncStatus } from '../../../shared/sync'

const RUNS_SHOWN = 10

/** The sync status of one workspace, kept up to date, with its latest runs. */
export function useSyncCenter(workspaceId: string) {
  const [status, setStatus] = useState<WorkspaceSyncStatus>()
  const [runs, setRuns] = useState<SyncRun[]>([])
  const [loading, setLoading] = useState(false)
  const [syncing, setSyncing] = useState(false)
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

  async function carryOut(setRunning: (running: boolean) => void, work: () => Promise<void>) {
    setRunning(true)
    try {
      await work()
      setFailed(false)
    } catch {
      setFailed(true)
    } finally {
      setRunning(false)
    }
  }

  const refresh = () =>
    carryOut(setLoading, () =>
      read(() =>
        Promise.all([window.quartzMill.getSyncStatus(), window.quartzMill.listSyncRuns(RUNS_SHOWN)]),
      ),
    )

  const syncNow = () =>
    carryOut(setSyncing, async () => {
      const synced = await window.quartzMill.syncNow({ force: false })
      await read(async () => [synced, await window.quartzMill.listSyncRuns(RUNS_SHOWN)])
    })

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

  return { status, runs, loading, syncing, failed, refresh, syncNow }
}

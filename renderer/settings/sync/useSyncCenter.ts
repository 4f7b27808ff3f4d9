import { useEffect, useEffectEvent, useState } from 'react'
import type { WorkspaceSyncStatus } from '../../../shared/sync/sync'
import { followWhileSeen } from '../../foundation/followWhileSeen'
import { useNewestReply } from '../../foundation/useNewestReply'

const RUNS_SHOWN = 10

/** What to read. When a status has just been pushed, only the latest runs are. */
interface Question {
  pushed?: WorkspaceSyncStatus
}

/** The sync status of one workspace, with its latest runs. Until it is read, it is the one that the page knows. */
export function useSyncCenter(
  workspaceId: string,
  known: WorkspaceSyncStatus | undefined,
  onSyncNow: () => Promise<string | undefined>,
) {
  const [question, setQuestion] = useState<Question>({})
  const [loading, setLoading] = useState(true)
  const [failure, setFailure] = useState<string>()
  const answer = useNewestReply(question, read, { keepLast: true })

  async function read({ pushed }: Question) {
    const runs = window.quartzMill.listSyncRuns(RUNS_SHOWN)
    if (pushed) return { status: pushed, runs: await runs }
    try {
      const status = await window.quartzMill.getSyncStatus()
      const reply = { status, runs: await runs }
      setFailure(undefined)
      return reply
    } catch (error) {
      setFailure('Unable to load sync status.')
      throw error
    } finally {
      setLoading(false)
    }
  }

  const takePushed = useEffectEvent((pushed: WorkspaceSyncStatus) => {
    if (pushed.workspaceId === workspaceId) setQuestion({ pushed })
  })
  useEffect(() => followWhileSeen(window.quartzMill.onSyncStatusChanged, pushed => takePushed(pushed)), [])

  return {
    status: question.pushed ?? answer?.status ?? known,
    runs: answer?.runs,
    loading,
    failure,
    refresh() {
      setLoading(true)
      setQuestion({})
    },
    /** The new status isn't read here: the back end pushes it. */
    syncNow: async () => setFailure(await onSyncNow()),
  }
}

import { useCallback, useEffect, useRef, useState } from 'react'
import type { RiskFlag } from '../../../shared/insights/radar'
import { failureText } from '../../foundation/failureText'
import { followWhileSeen } from '../../foundation/followWhileSeen'

/** The workspace's active flags, as they are after each change here and each pass of the radar. */
export function useRiskFlags() {
  const [flags, setFlags] = useState<RiskFlag[]>()
  const [failure, setFailure] = useState<string>()
  const [busyFlagId, setBusyFlagId] = useState<string>()
  const newest = useRef(0)

  const read = useCallback(async () => {
    const own = ++newest.current
    try {
      const found = await window.quartzMill.listRiskFlags()
      if (own === newest.current) setFlags(found)
    } catch (error) {
      if (own === newest.current) setFailure(failureText(error, 'Unable to read the risk radar.'))
    }
  }, [])
  useEffect(() => {
    void read()
    let known: string | undefined
    return followWhileSeen(window.quartzMill.onSyncStatusChanged, ({ radarPassAt }) => {
      // Most of what is told is about syncs, and there may be thousands of flags.
      if (radarPassAt !== known) void read()
      known = radarPassAt
    })
  }, [read])

  async function change(flagId: string, ask: (flagId: string) => Promise<unknown>) {
    setBusyFlagId(flagId)
    try {
      await ask(flagId)
      await read()
    } catch {}
    setBusyFlagId(undefined)
  }

  return {
    flags,
    /** Why there are none yet. */
    failure: flags ? undefined : failure,
    busyFlagId,
    dismiss: (flagId: string) => change(flagId, window.quartzMill.dismissRiskFlag),
    snooze: (flagId: string) => change(flagId, id => window.quartzMill.snoozeRiskFlag(id, 3)),
  }
}

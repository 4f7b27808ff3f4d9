import { useCallback, useEffect, useRef, useState } from 'react'
import type { RiskFlag } from '../../../shared/insights/radar'
import { failureText } from '../../foundation/failureText'
import { followWhileSeen } from '../../foundation/followWhileSeen'

/** The workspace's active flags. They are read again after each change made here and each pass of the radar. */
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
      // Most of this news is about syncs only. There may be thousands of flags, so they aren't read each time.
      if (radarPassAt !== known) void read()
      known = radarPassAt
    })
  }, [read])

  async function change(flagId: string, ask: (flagId: string) => Promise<unknown>) {
    setBusyFlagId(flagId)
    try {
      await ask(flagId)
      await read()
    } catch {
      // The flag stays where it is, with its buttons, so that one can try again.
    }
    setBusyFlagId(undefined)
  }

  return {
    flags,
    /** Why the flags couldn't be read; absent as soon as they have been read once. */
    failure: flags ? undefined : failure,
    busyFlagId,
    dismiss: (flagId: string) => change(flagId, window.quartzMill.dismissRiskFlag),
    snooze: (flagId: string) => change(flagId, id => window.quartzMill.snoozeRiskFlag(id, 3)),
  }
}

import { useEffect, useState } from 'react'

/** The record of a meeting, once it is there. */
export function useStandupRun(run: Promise<string>) {
  const [state, setState] = useState<{ runId?: string; hasFailed?: boolean }>({})
  useEffect(() => {
    run.then(
      runId => setState({ runId }),
      () => setState({ hasFailed: true }),
    )
  }, [run])
  return state
}

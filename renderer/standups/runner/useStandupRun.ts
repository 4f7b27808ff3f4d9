import { useEffect, useState } from 'react'

/** The id of the meeting's stored run, once it is created, or that it couldn't be. */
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

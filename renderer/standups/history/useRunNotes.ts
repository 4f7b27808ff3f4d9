import { useEffect, useState } from 'react'
import { failureText } from '../../foundation/failureText'

interface RunNotes {
  state: 'loading' | 'idle' | 'empty' | 'generating'
  notes?: string
  failure?: string
  /** There is nothing that notes could be written from. */
  isSilent?: boolean
}

/** The notes of a run that is shown for as long as the component lives. */
export function useRunNotes(runId: string) {
  const [shown, setShown] = useState<RunNotes>({ state: 'loading' })

  useEffect(() => {
    const show = (notes: string | undefined) =>
      // Whoever asked for new notes meanwhile gets those.
      setShown(shown => (shown.state === 'loading' ? { state: notes ? 'idle' : 'empty', notes } : shown))
    window.quartzMill.getStandupNotes(runId).then(
      segment => show(segment?.text),
      () => show(undefined),
    )
  }, [runId])

  async function generate() {
    setShown(({ notes }) => ({ state: 'generating', notes }))
    try {
      const notes = (await window.quartzMill.synthesizeStandupNotes(runId))?.text
      setShown({ state: notes ? 'idle' : 'empty', notes, isSilent: !notes })
    } catch (error) {
      const failure = failureText(error, 'Unable to generate notes.')
      setShown(({ notes }) => ({ state: notes ? 'idle' : 'empty', notes, failure }))
    }
  }

  return { ...shown, generate }
}

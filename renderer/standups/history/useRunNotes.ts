import { useCallback, useEffect, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import { findEnding } from '../endingRuns'

interface RunNotes {
  /** While the transcript is being written, notes would lack what comes last. */
  state: 'loading' | 'transcribing' | 'generating' | 'idle' | 'empty'
  notes?: string
  failure?: string
  /** There is nothing that notes could be written from. */
  isSilent?: boolean
}

/** Notes that were asked for, by run. Whoever closes them and comes back waits for the same ones. */
const generations = new Map<string, ReturnType<typeof window.quartzMill.synthesizeStandupNotes>>()

/** The notes of a run that is shown for as long as the component lives. */
export function useRunNotes(runId: string) {
  const [shown, setShown] = useState<RunNotes>({ state: 'loading' })

  const follow = useCallback(async (generation: Promise<{ text: string } | null>) => {
    setShown(({ notes }) => ({ state: 'generating', notes }))
    try {
      const notes = (await generation)?.text
      setShown({ state: notes ? 'idle' : 'empty', notes, isSilent: !notes })
    } catch (error) {
      const failure = failureText(error, 'Unable to generate notes.')
      setShown(({ notes }) => ({ state: notes ? 'idle' : 'empty', notes, failure }))
    }
  }, [])

  useEffect(() => {
    const ending = findEnding(runId)
    const generation = generations.get(runId)
    const read = async () => {
      if (ending) {
        setShown({ state: 'transcribing' })
        await ending.transcript
        setShown({ state: 'generating' })
        await ending.notes
      }
      const stored = await window.quartzMill.getStandupNotes(runId).then(
        (notes): RunNotes => ({ state: notes ? 'idle' : 'empty', notes: notes?.text }),
        (error): RunNotes => ({ state: 'idle', failure: failureText(error, 'Unable to load the notes.') }),
      )
      // Whoever asked for new notes meanwhile gets those, and reads the old ones until then.
      setShown(shown =>
        ending || shown.state === 'loading' ? stored : { ...shown, notes: shown.notes ?? stored.notes },
      )
    }
    void read()
    // Beside the reading: where there are no notes yet, that waits for the first ones, and tells no failure of theirs.
    if (generation) void follow(generation)
  }, [runId, follow])

  async function generate() {
    const generation = window.quartzMill
      .synthesizeStandupNotes(runId)
      .finally(() => generations.delete(runId))
    generations.set(runId, generation)
    await follow(generation)
  }

  return { ...shown, generate }
}

import { useCallback, useEffect, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import { OngoingWork } from '../../foundation/OngoingWork'
import { endingNotes, endingTranscripts } from '../endingRuns'

interface RunNotes {
  /** Notes can't be written while it is "transcribing": they would lack what was said last. */
  state: 'loading' | 'transcribing' | 'generating' | 'idle' | 'empty'
  notes?: string
  failure?: string
  /** Nothing was said that notes could be written from. */
  isSilent?: boolean
}

type GeneratedNotes = Awaited<ReturnType<typeof window.quartzMill.synthesizeStandupNotes>>

/** Notes that somebody has asked for and that are being written, by run. */
const generations = new OngoingWork<GeneratedNotes>()

/** The notes of a run. The component that calls this shows the same run for as long as it lives. */
export function useRunNotes(runId: string) {
  const [shown, setShown] = useState<RunNotes>({ state: 'loading' })

  const follow = useCallback(async (generation: Promise<GeneratedNotes>) => {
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
    const transcript = endingTranscripts.find(runId)
    const firstNotes = endingNotes.find(runId)
    const generation = generations.find(runId)
    const read = async () => {
      if (transcript) {
        setShown({ state: 'transcribing' })
        await transcript
      }
      if (firstNotes) {
        setShown({ state: 'generating' })
        await firstNotes
      }
      const stored = await window.quartzMill.getStandupNotes(runId).then(
        (notes): RunNotes => ({ state: notes ? 'idle' : 'empty', notes: notes?.text }),
        (error): RunNotes => ({ state: 'idle', failure: failureText(error, 'Unable to load the notes.') }),
      )
      // If new notes were asked for meanwhile, the stored ones are shown until those are there.
      setShown(shown =>
        firstNotes || shown.state === 'loading' ? stored : { ...shown, notes: shown.notes ?? stored.notes },
      )
    }
    void read()
    // Reading a run's first notes also waits until they are written, but it wouldn't say why they failed.
    if (generation) void follow(generation)
  }, [runId, follow])

  async function generate() {
    const generation = window.quartzMill.synthesizeStandupNotes(runId)
    generations.keep(runId, generation)
    await follow(generation)
  }

  return { ...shown, generate }
}

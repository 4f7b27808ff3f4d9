import { useEffect, useRef, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { holdSystemSound, takeSystemSound } from '../listening/systemSound'
import { useTranscriptionSession } from '../listening/useTranscriptionSession'
import type { TranscriptionConfig } from '../standupTranscription'
import {
  describeLosses,
  joinTexts,
  type LiveTranscriptSegment,
  type MeetingTurn,
  markTranscriptSegment,
  segmentDisplayText,
  upsertTranscriptSegment,
} from './transcriptSegments'

const DRAFT_AFTER_MS = 1200

interface Transcript {
  segments: readonly LiveTranscriptSegment[]
  activeKey?: string
  /** What went wrong last, until words of somebody are saved again. */
  notice?: string
}

/**
 * Writes down each turn from the moment it begins, and saves it while it grows and when it has ended. Turns are heard
 * while earlier ones are still being transcribed, and the last one is saved after the meeting has gone.
 */
export function useMeetingTranscript(
  workspaceId: string,
  config: TranscriptionConfig | undefined,
  runId: string | undefined,
  turn: MeetingTurn | undefined,
) {
  const { state, start, stop, setMicEnabled } = useTranscriptionSession()
  const [isMicOn, setIsMicOn] = useState(true)
  const [shown, setShown] = useState<Transcript>({ segments: [] })
  const latest = useRef(shown)
  const savedTexts = useRef(new Map<string, string>())
  /** Every turn that has ended is transcribed and saved. */
  const settled = useRef<Promise<unknown>>(Promise.resolve())
  const canListen = config && (config.provider !== 'openrouter' || config.model !== undefined)

  const change = (fields: Partial<Transcript>) => {
    latest.current = { ...latest.current, ...fields }
    setShown(latest.current)
  }
  const find = (key: string) => latest.current.segments.find(segment => segment.key === key)!
  const mark = (key: string, patch: Partial<LiveTranscriptSegment>) =>
    change({ segments: markTranscriptSegment(latest.current.segments, key, patch) })
  const fail = (key: string, failure: unknown, fallback: string) => {
    const error = failureText(failure, fallback)
    mark(key, { error })
    change({ notice: error })
    return error
  }

  /** What went wrong before it was saved stays told. */
  async function save(segment: LiveTranscriptSegment, completedAt?: string, error?: string): Promise<void> {
    const { key, kind, memberId, displayName, startedAt } = segment
    const text = segmentDisplayText(segment)
    const speaker = kind === 'participant' ? { participantMemberId: memberId, displayName } : {}
    try {
      const fields = { standupRunId: runId!, kind, ...speaker, ...config, text, startedAt, completedAt }
      await window.quartzMill.inWorkspace(workspaceId).saveTranscriptSegment(fields)
      savedTexts.current.set(key, text)
      if (text) change({ notice: error })
      mark(key, { savedAt: new Date().toISOString(), error })
    } catch (failure) {
      fail(key, failure, 'Transcript could not be saved.')
    }
  }

  const begin = useSteadyCallback((next: MeetingTurn) => {
    if (!canListen) return change({ notice: 'Choose an OpenRouter audio model before transcribing.' })
    const segments = upsertTranscriptSegment(latest.current.segments, next, new Date().toISOString())
    change({ segments, activeKey: next.key })
    start({ ...config, workspaceId, after: settled.current }).catch(failure =>
      fail(next.key, failure, 'Transcription could not start.'),
    )
  })

  const end = useSteadyCallback(() => {
    const { activeKey: key } = latest.current
    if (key === undefined) return
    const take = find(key).takes.length - 1
    const setTake = (text: string) => mark(key, { takes: find(key).takes.with(take, text) })
    const heard = joinTexts([state.liveText, state.partial])
    const endedAt = new Date().toISOString()
    setTake(heard)
    mark(key, { active: false })
    change({ activeKey: undefined })

    const settle = async (transcribed: Promise<string>) => {
      let error: string | undefined
      try {
        setTake((await transcribed) || heard)
      } catch (failure) {
        error = fail(key, failure, 'Transcription stop failed.')
        // Saved without a word, it would say that they had nothing to tell.
        if (!heard) return
      }
      await save(find(key), endedAt, error)
    }
    settled.current = settle(stop())
  })

  const isOn = config !== undefined && runId !== undefined
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says whose turn it is
  useEffect(() => {
    if (!isOn || !turn) return
    begin(turn)
    return end
  }, [isOn, turn?.key])

  useEffect(() => {
    if (!canListen) return
    const release = holdSystemSound()
    // Getting it takes a moment, which would be the first speaker's first word.
    takeSystemSound().then(
      track => track?.stop(),
      () => {},
    )
    return release
  }, [canListen])

  const segments = shown.segments.map(segment =>
    segment.key === shown.activeKey
      ? {
          ...segment,
          takes: segment.takes.with(-1, state.liveText),
          partial: state.partial,
          active: state.status === 'active' || state.status === 'starting',
          error: state.error ?? segment.error,
        }
      : segment,
  )
  const speaking = segments.find(({ key }) => key === shown.activeKey)
  const spoken = speaking && segmentDisplayText(speaking)
  const saveDraft = useSteadyCallback(() => {
    if (speaking) void save(speaking)
  })
  useEffect(() => {
    if (!shown.activeKey || !spoken || spoken === savedTexts.current.get(shown.activeKey)) return
    const timer = setTimeout(saveDraft, DRAFT_AFTER_MS)
    return () => clearTimeout(timer)
  }, [shown.activeKey, spoken, saveDraft])

  return {
    segments,
    activeKey: shown.activeKey,
    notice: speaking?.error ?? shown.notice,
    state,
    isMicOn,
    toggleMic() {
      setIsMicOn(!isMicOn)
      setMicEnabled(!isMicOn)
    },
    /** Nobody is heard from now on. Settles when all that was said is saved, with what could not be. */
    async finish(): Promise<string | undefined> {
      end()
      await settled.current
      return describeLosses(latest.current.segments)
    },
  }
}

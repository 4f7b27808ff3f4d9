import { useEffect, useRef, useState } from 'react'
import { failureText } from '../../foundation/failureText'
import { useSteadyCallback } from '../../foundation/useSteadyCallback'
import { holdSoundRoom } from '../listening/soundRoom'
import type { TurnLoss } from '../listening/TranscribedTurn'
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
/** Before each of the tries for what is missing in the end: a network that has gone is mostly back within minutes. */
const LAST_TRIES_AFTER_MS = [0, 10_000, 20_000, 40_000, 60_000, 60_000]

interface Transcript {
  segments: readonly LiveTranscriptSegment[]
  activeKey?: string
  /** What went wrong last, until words of somebody are saved again. */
  notice?: string
}

/** What could not be transcribed of a turn. */
interface LostTake extends TurnLoss {
  key: string
  take: number
}

/**
 * Writes down each turn from the moment it begins, and saves it while it grows and when it has ended. Turns are heard
 * while earlier ones are still being transcribed, and the last one is saved after the meeting has gone. What a service
 * that was away has cost comes in the end.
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
  /** Until it settles, words of a turn that has ended are unsaved, also once the meeting has gone. */
  const settled = useRef<Promise<unknown>>(Promise.resolve())
  const lost = useRef<LostTake[]>([])
  const room = useRef<ReturnType<typeof holdSoundRoom>>(undefined)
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

  const setTake = (key: string, take: number, text: string) =>
    mark(key, { takes: find(key).takes.with(take, text) })

  /** What went wrong before it was saved stays told. */
  async function save(segment: LiveTranscriptSegment, error?: string): Promise<void> {
    const { key, kind, memberId, displayName, startedAt, endedAt: completedAt } = segment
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
    const { key } = next
    const take = find(key).takes.length - 1
    start({
      ...config,
      workspaceId,
      // The gateway listens to nobody: it is sent one recording after the other.
      ...(config.provider === 'openrouter' && { after: settled.current }),
      onIncomplete: loss => lost.current.push({ ...loss, key, take }),
    }).catch(failure => fail(key, failure, 'Transcription could not start.'))
  })

  const end = useSteadyCallback(() => {
    const { activeKey: key } = latest.current
    if (key === undefined) return
    const take = find(key).takes.length - 1
    const heard = joinTexts([state.liveText, state.partial])
    setTake(key, take, heard)
    mark(key, { active: false, endedAt: new Date().toISOString() })
    change({ activeKey: undefined })

    const settle = async (transcribed: Promise<string>) => {
      let error: string | undefined
      try {
        setTake(key, take, (await transcribed) || heard)
      } catch (failure) {
        error = fail(key, failure, 'Transcription stop failed.')
        // Saved without a word, it would say that they had nothing to tell.
        if (!heard) return
      }
      await save(find(key), error)
    }
    settled.current = Promise.all([settled.current, settle(stop())])
  })

  /** Tries everything that is missing, once. */
  async function recover(isLast: boolean): Promise<void> {
    const failures: { key: string; failure: unknown }[] = []
    for (const { key, take, tryAgain } of lost.current.splice(0))
      try {
        const text = await tryAgain(isLast)
        if (text) setTake(key, take, text)
        await save(find(key))
      } catch (failure) {
        failures.push({ key, failure })
      }
    // Another take of the same turn may have been saved meanwhile.
    for (const { key, failure } of failures) fail(key, failure, 'Transcription stop failed.')
  }

  /** Nobody is heard any more. Settles when all is saved that could be transcribed, if need be with several tries. */
  const complete = useSteadyCallback((): Promise<unknown> => {
    end()
    room.current?.release()
    settled.current = settled.current.then(async () => {
      for (const [index, pauseMs] of LAST_TRIES_AFTER_MS.entries()) {
        const newest = lost.current.at(-1)
        if (!newest) return
        change({ notice: newest.trouble })
        await new Promise(resolve => setTimeout(resolve, pauseMs))
        await recover(index === LAST_TRIES_AFTER_MS.length - 1)
      }
    })
    return settled.current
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
    // Opening it takes a moment, which would be each speaker's first word.
    const held = holdSoundRoom()
    room.current = held
    held.room.open().catch(() => {})
    return held.release
  }, [canListen])

  useEffect(() => () => void complete(), [complete])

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
    /** Whether what is said now will be there afterwards, as far as anybody knows. */
    isKept: Boolean(canListen) && isOn && !speaking?.error && !shown.notice,
    /** Whoever was called by a clip is heard from its end, but not the clip. */
    passOverClip: () => room.current?.room.passOverClip(),
    isMicOn,
    toggleMic() {
      setIsMicOn(!isMicOn)
      setMicEnabled(!isMicOn)
    },
    /** Nobody is heard from now on. Settles when all that was said is saved, with what could not be. */
    async finish(): Promise<string | undefined> {
      await complete()
      return describeLosses(latest.current.segments)
    },
  }
}

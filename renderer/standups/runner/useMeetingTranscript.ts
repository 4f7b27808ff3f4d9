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
/**
 * The pauses before each of the last tries to transcribe what is missing. A network that was lost is mostly back within
 * minutes.
 */
const LAST_TRIES_AFTER_MS = [0, 10_000, 20_000, 40_000, 60_000, 60_000]

interface TranscriptInputs {
  /** The workspace of the team, whose keys are used. */
  workspaceId: string
  /** Absent if nothing is transcribed. */
  config?: TranscriptionConfig
  /** The stored run that the segments belong to. Absent until it is created. */
  runId?: string
  /** The turn that goes on now. */
  turn?: MeetingTurn
}

interface Transcript {
  segments: readonly LiveTranscriptSegment[]
  activeKey?: string
  /** The last failure. It is shown until something that was said is saved again. */
  notice?: string
}

/** A take of a turn of which words are missing. */
interface LostTake extends TurnLoss {
  key: string
  take: number
}

/**
 * Transcribes each turn from the moment it begins, and saves it while it grows and when it has ended. The next turn is
 * recorded while earlier ones are still being transcribed, and the last one is saved after the meeting was closed. What
 * couldn't be transcribed because a service was out of reach is tried again at the end of the meeting.
 */
export function useMeetingTranscript({ workspaceId, config, runId, turn }: TranscriptInputs) {
  const { state, start, stop, setMicEnabled } = useTranscriptionSession()
  const [isMicOn, setIsMicOn] = useState(true)
  const [shown, setShown] = useState<Transcript>({ segments: [] })
  const latest = useRef(shown)
  const savedTexts = useRef(new Map<string, string>())
  /** Settles when every turn that has ended is saved. */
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

  /** Saves what was said so far. `error` is an earlier failure of the segment, which stays shown. */
  async function save(segment: LiveTranscriptSegment, error?: string): Promise<void> {
    const { key, kind, memberId, displayName, startedAt, endedAt: completedAt } = segment
    const text = segmentDisplayText(segment)
    try {
      await window.quartzMill.inWorkspace(workspaceId).saveTranscriptSegment({
        standupRunId: runId!,
        kind,
        ...(kind === 'participant' && { participantMemberId: memberId, displayName }),
        provider: config?.provider,
        model: config?.model,
        text,
        startedAt,
        completedAt,
      })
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
      // OpenRouter doesn't listen live. It is sent the recordings of the turns one after the other.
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
        // An empty segment isn't saved, since it would say that the participant had nothing to tell.
        if (!heard) return
      }
      await save(find(key), error)
    }
    settled.current = Promise.all([settled.current, settle(stop())])
  })

  /** Tries once to transcribe everything that is missing. */
  async function recover(isLast: boolean): Promise<void> {
    const losses = lost.current
    lost.current = losses.filter(({ tryAgain }) => !tryAgain)
    for (const { key, take, tryAgain } of losses) {
      // A take of which words are still missing is put back into the list.
      const text = await tryAgain?.(isLast).catch(() => undefined)
      if (text === undefined) continue
      if (text) setTake(key, take, text)
      await save(find(key))
    }
  }

  /** Ends the recording. Settles when everything is saved that could be transcribed, if need be after several tries. */
  const complete = useSteadyCallback((): Promise<unknown> => {
    end()
    room.current?.release()
    settled.current = settled.current.then(async () => {
      for (const [index, pauseMs] of LAST_TRIES_AFTER_MS.entries()) {
        const newest = lost.current.findLast(({ tryAgain }) => tryAgain)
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
    // The room stays open during the whole meeting: opening it for each turn would cost the speaker's first word.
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
    /** Whether what is said now is being transcribed and saved without any known failure. */
    isKept: Boolean(canListen) && isOn && !speaking?.error && !shown.notice,
    /** Called when a clip has ended, so that its last sound isn't taken for the speaker's first word. */
    passOverClip: () => room.current?.room.passOverClip(),
    isMicOn,
    toggleMic() {
      setIsMicOn(!isMicOn)
      setMicEnabled(!isMicOn)
    },
    /** Ends the recording. Settles when everything that was said is saved, with what is missing, if anything. */
    async finish(): Promise<string | undefined> {
      await complete()
      // A turn's own error goes as soon as another take of it is saved.
      for (const { key, trouble } of lost.current) mark(key, { error: trouble })
      return describeLosses(latest.current.segments)
    },
  }
}

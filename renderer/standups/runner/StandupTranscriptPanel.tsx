import './standupTranscript.css'
import { ChevronUp, CircleAlert } from 'lucide-react'
import { useRef, useState } from 'react'
import type { TranscriptionProviderId } from '../../../shared/standups/transcription'
import { Banner } from '../../foundation/components/Banner'
import { SpokenNews } from '../../foundation/components/SpokenNews'
import { useBottomDrawer } from '../../foundation/motion/useBottomDrawer'
import { NOTHING_TO_HEAR } from '../listening/soundRoom'
import type { TranscriptionSessionState } from '../listening/useTranscriptionSession'
import { TranscriptSegmentBlock } from './TranscriptSegmentBlock'
import { type LiveTranscriptSegment, providerLabel, segmentDisplayText } from './transcriptSegments'
import { useFollowSpeaker } from './useFollowSpeaker'

export const ONLY_MICROPHONE =
  "Only your microphone is recorded: the sound of this computer can't be recorded here."

interface StandupTranscriptPanelProps {
  segments: readonly LiveTranscriptSegment[]
  /** The key of the segment that is being spoken. */
  activeKey?: string
  state: Pick<TranscriptionSessionState, 'status' | 'isCapturing' | 'hasMic' | 'hasSystemSound'>
  isMicOn: boolean
  notice?: string
  provider: TranscriptionProviderId
}

/**
 * A drawer along the bottom of the stage that shows the live transcript. While it is closed, its bar says whether the
 * speaker is heard, and what is wrong if not.
 */
export function StandupTranscriptPanel({
  segments,
  activeKey,
  state: { status, isCapturing, hasMic, hasSystemSound },
  isMicOn,
  notice,
  provider,
}: StandupTranscriptPanelProps) {
  const [expanded, setExpanded] = useState(false)
  const panel = useRef<HTMLElement>(null)
  const bar = useRef<HTMLButtonElement>(null)
  const body = useRef<HTMLDivElement>(null)
  const speaker = segments.find(({ key }) => key === activeKey)
  useBottomDrawer(panel, bar, expanded)
  useFollowSpeaker(body, speaker?.key, speaker ? segmentDisplayText(speaker) : '')

  const hearsMic = hasMic && isMicOn
  const isListening =
    speaker !== undefined && (status === 'starting' || (isCapturing && (hearsMic || hasSystemSound)))
  const isFailing = notice !== undefined && !expanded
  const lackingSound = hasSystemSound ? undefined : hasMic ? ONLY_MICROPHONE : NOTHING_TO_HEAR
  const warning = isFailing ? notice : speaker && lackingSound
  // OpenRouter transcribes a turn only when it has ended, so a missing text means nothing until one was saved.
  const awaitsWords = provider !== 'openrouter' || segments.some(({ savedAt }) => savedAt)
  const isTold = segments.some(({ error }) => error === notice)
  return (
    <section
      ref={panel}
      className="standup-transcript"
      aria-label="Live standup transcript"
      data-expanded={expanded || undefined}
    >
      {/*
       * Both also stand on the button below, but screen readers only read that when it has the focus. Each has an
       * element of its own, so that the one isn't read out again when the other comes or goes.
       */}
      <SpokenNews text={isFailing ? notice : undefined} />
      <SpokenNews text={lackingSound} />
      <button
        ref={bar}
        type="button"
        className="standup-transcript__bar"
        aria-expanded={expanded}
        data-tooltip={expanded ? 'Hide transcript' : 'Show transcript'}
        onClick={() => setExpanded(!expanded)}
      >
        <span className="standup-transcript__dot" data-listening={isListening || undefined} />
        <span>Live transcript</span>
        <strong className="cut">{speaker?.displayName}</strong>
        <span className="muted">{isListening ? 'Listening' : 'Not listening'}</span>
        {warning && (
          <span className="standup-transcript__warning" data-tone={isFailing ? 'bad' : 'warn'}>
            <CircleAlert size={14} />
            <span className="cut">{warning}</span>
          </span>
        )}
        <span className="push muted">{providerLabel(provider)}</span>
        {isListening && isCapturing && <span className="muted">{hearsMic ? 'Mic on' : 'System audio'}</span>}
        <ChevronUp className="standup-transcript__chevron" />
      </button>
      <div ref={body} className="standup-transcript__body qm-scroll" aria-live="polite" inert={!expanded}>
        {notice && !isTold && (
          <Banner tone="bad" boxed>
            {notice}
          </Banner>
        )}
        {segments.length === 0 && !notice && (
          <p className="muted">Transcript will start when the first update begins.</p>
        )}
        {segments.map(segment => (
          <TranscriptSegmentBlock key={segment.key} segment={segment} isCurrent={segment.key === activeKey} />
        ))}
        {segments.length > 0 && awaitsWords && !notice && !segments.some(segmentDisplayText) && (
          <p className="muted">
            No words received yet. Check that the video/meeting audio is audible and Screen Recording
            permission is granted.
          </p>
        )}
      </div>
    </section>
  )
}

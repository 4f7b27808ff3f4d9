import { useEffect, useEffectEvent } from 'react'
import type { MeetingStep } from './meetingSteps'
import { playAsset } from './playAsset'
import type { MeetingMedia } from './useMeetingMedia'

const PAUSE_AFTER_MS = { opening: 400, intro: 500 }
/** A loudspeaker that hangs would hold the meeting at its opening, which has no controls. */
const LONGEST_CLIP_MS = 15_000

/** Opens the meeting and calls up who is next. Leaving a step silences it, and nothing of it comes later. */
export function useSpokenCues(
  { phase, position }: MeetingStep,
  memberId: string | undefined,
  media: MeetingMedia | undefined,
  onSpoken: () => void,
): void {
  const goOn = useEffectEvent(onSpoken)
  useEffect(() => {
    if (!media || (phase !== 'opening' && phase !== 'intro')) return
    const clips =
      phase === 'opening'
        ? [media.cues.get('standup_begins')]
        : [position > 0 ? media.cues.get('up_next') : undefined, memberId && media.names.get(memberId)]
    const left = new AbortController()
    const speak = async () => {
      for (const clip of clips)
        await playAsset(clip, AbortSignal.any([left.signal, AbortSignal.timeout(LONGEST_CLIP_MS)]))
      await new Promise(resolve => setTimeout(resolve, PAUSE_AFTER_MS[phase]))
      if (!left.signal.aborted) goOn()
    }
    void speak()
    return () => left.abort()
  }, [phase, position, memberId, media])
}

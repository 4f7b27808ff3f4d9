import { useEffect, useEffectEvent } from 'react'
import type { MeetingStep } from './meetingSteps'
import { playAsset } from './playAsset'
import type { SpokenClips } from './useMeetingMedia'

const PAUSE_AFTER_MS = { opening: 400, intro: 500 }
/** A loudspeaker that hangs would hold the meeting at its opening, which has no controls. */
const LONGEST_CLIP_MS = 15_000

interface CueListener {
  /** The last word of a step has just been spoken. Not called where there is none. */
  onSaid: () => void
  /** After a pause it is time for what follows. */
  onOver: () => void
}

/**
 * Opens the meeting and calls up who is next. Leaving a step silences it, and nothing of it comes later. Tells whether
 * anything is said at this step, once that is known.
 */
export function useSpokenCues(
  step: MeetingStep,
  memberId: string | undefined,
  clips: SpokenClips | undefined,
  { onSaid, onOver }: CueListener,
): boolean | undefined {
  const { phase, position } = step
  const answer = useEffectEvent(onSaid)
  const goOn = useEffectEvent(onOver)
  useEffect(() => {
    if (!clips || (phase !== 'opening' && phase !== 'intro')) return
    const left = new AbortController()
    const speak = async () => {
      const words = findWords({ phase, position }, memberId, clips)
      for (const clip of words)
        await playAsset(clip, AbortSignal.any([left.signal, AbortSignal.timeout(LONGEST_CLIP_MS)]))
      if (words.length > 0 && !left.signal.aborted) answer()
      await new Promise(resolve => setTimeout(resolve, PAUSE_AFTER_MS[phase]))
      if (!left.signal.aborted) goOn()
    }
    void speak()
    return () => left.abort()
  }, [phase, position, memberId, clips])
  return clips && findWords(step, memberId, clips).length > 0
}

function findWords(
  { phase, position }: MeetingStep,
  memberId: string | undefined,
  { cues, names }: SpokenClips,
): string[] {
  if (phase !== 'opening' && phase !== 'intro') return []
  const said =
    phase === 'opening'
      ? [cues.get('standup_begins')]
      : [
          position > 0 ? cues.get('up_next') : undefined,
          memberId === undefined ? undefined : names.get(memberId),
        ]
  return said.filter(clip => clip !== undefined)
}

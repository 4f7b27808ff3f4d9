import { useEffect, useEffectEvent } from 'react'
import type { MeetingStep } from './meetingSteps'
import { playAsset } from './playAsset'
import type { SpokenClips } from './useMeetingMedia'

const PAUSE_AFTER_MS = { opening: 400, intro: 500 }
/** If the loudspeaker hangs, a clip never ends. The meeting would stay at its opening, which has no controls. */
const LONGEST_CLIP_MS = 15_000

interface CueListener {
  /** Called when the last clip of a step has ended. Not called if the step has none. */
  onSaid: () => void
  /** Called after the pause that follows, when it is time for the next step. */
  onOver: () => void
}

/**
 * Plays the clips that open the meeting and that call up who is next. When the step is left, its clips end and neither
 * listener is called any more. Returns whether this step has any clips, once that is known.
 */
export function useSpokenCues(
  step: MeetingStep,
  memberId: string | undefined,
  clips: SpokenClips | undefined,
  { onSaid, onOver }: CueListener,
): boolean | undefined {
  const { phase, position } = step
  const tellSaid = useEffectEvent(onSaid)
  const tellOver = useEffectEvent(onOver)
  useEffect(() => {
    if (!clips || (phase !== 'opening' && phase !== 'intro')) return
    const left = new AbortController()
    const speak = async () => {
      const spoken = findClips({ phase, position }, memberId, clips)
      for (const clip of spoken)
        await playAsset(clip, AbortSignal.any([left.signal, AbortSignal.timeout(LONGEST_CLIP_MS)]))
      if (spoken.length > 0 && !left.signal.aborted) tellSaid()
      await new Promise(resolve => setTimeout(resolve, PAUSE_AFTER_MS[phase]))
      if (!left.signal.aborted) tellOver()
    }
    void speak()
    return () => left.abort()
  }, [phase, position, memberId, clips])
  return clips && findClips(step, memberId, clips).length > 0
}

function findClips(
  { phase, position }: MeetingStep,
  memberId: string | undefined,
  { cues, names }: SpokenClips,
): string[] {
  if (phase !== 'opening' && phase !== 'intro') return []
  const upNext = position > 0 ? cues.get('up_next') : undefined
  const name = memberId === undefined ? undefined : names.get(memberId)
  const clips = phase === 'opening' ? [cues.get('standup_begins')] : [upNext, name]
  return clips.filter(clip => clip !== undefined)
}

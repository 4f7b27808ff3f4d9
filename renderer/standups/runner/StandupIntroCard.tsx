import { useLayoutEffect, useRef } from 'react'
import type { TeamMember } from '../../../shared/teams/teams'
import { Avatar } from '../../foundation/components/Avatar'
import { arrive } from './arrive'
import { measureName } from './measureName'

interface StandupIntroCardProps {
  avatarUrl?: string
  participant: TeamMember
  /** Leaves out the entrance, for a card that is shown too shortly for one. */
  isStill: boolean
  onSkip: () => void
}

/** Announces who speaks next. A click anywhere on it calls them up at once. */
export function StandupIntroCard({ avatarUrl, participant, isStill, onSkip }: StandupIntroCardProps) {
  const picture = useRef<HTMLSpanElement>(null)
  const words = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    if (isStill) return
    arrive(picture.current, { scale: 0.86 }, { duration: 620, delay: 120 })
    arrive(words.current, { x: 36 }, { duration: 520, delay: 320 })
  }, [isStill])
  return (
    <button type="button" className="standup-intro" onClick={onSkip}>
      <span ref={picture} className="standup-intro__picture">
        <Avatar name={participant.displayName} url={avatarUrl} />
      </span>
      <span ref={words} className="standup-intro__words">
        <span className="standup-stage__label">Up next</span>
        {/* biome-ignore lint/a11y/useSemanticElements: a button can't hold a heading element */}
        <span
          role="heading"
          aria-level={2}
          className="standup-intro__name"
          style={measureName(participant.displayName)}
        >
          {participant.displayName}
        </span>
      </span>
    </button>
  )
}

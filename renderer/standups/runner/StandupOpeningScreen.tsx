/*
 * Shows the title and the avatars of those present, and lets them arrive one after the other
 * unless the screen is to be still. The markup is complete from the first render, and the effect
 * animates the finished elements through refs.
 */
import { useLayoutEffect, useRef } from 'react'
import type { TeamMemberActivity } from '../../../shared/insights/teamActivity'
import { Avatar } from '../../foundation/components/Avatar'
import { arrive } from './arrive'

interface StandupOpeningScreenProps {
  /** The members who are present, in speaking order. */
  participants: readonly TeamMemberActivity[]
  avatarUrlsByParticipantId: ReadonlyMap<string, string>
  /** Leaves out the entrance, for a screen that is shown too shortly for one. */
  isStill: boolean
}

export function StandupOpeningScreen({
  participants,
  avatarUrlsByParticipantId,
  isStill,
}: StandupOpeningScreenProps) {
  const title = useRef<HTMLHeadingElement>(null)
  const people = useRef<HTMLFieldSetElement>(null)
  // A layout effect runs before the browser paints, so the elements aren't seen at rest before
  // their entrance begins.
  useLayoutEffect(() => {
    if (isStill) return
    arrive(title.current, { scale: 0.94, blur: 18 }, { duration: 900, delay: 260 })
    const avatars = [...(people.current?.children ?? [])] as HTMLElement[]
    // Each avatar starts 180 later than the one before: the first has a delay of 700, the third
    // 700 + 180 * 2 = 1060.
    for (const [index, avatar] of avatars.entries())
      arrive(avatar, { y: 28, scale: 0.72, blur: 8 }, { duration: 520, delay: 700 + 180 * index })
  }, [isStill])
  return (
    <div className="standup-opening">
      <h1 ref={title} className="standup-opening__title">
        STANDUP
      </h1>
      <fieldset ref={people} className="standup-opening__people" aria-label="Participants">
        {participants.map(({ member: { id, displayName } }) => (
          <Avatar key={id} name={displayName} url={avatarUrlsByParticipantId.get(id)} tooltip={displayName} />
        ))}
      </fieldset>
    </div>
  )
}

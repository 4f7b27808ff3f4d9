import { type ReactNode, useState } from 'react'
import type { TeamActivityResult, TeamBrief } from '../../../shared/insights/teamActivity'
import { useNewestReply } from '../../foundation/useNewestReply'
import { buildAttendanceSnapshot } from './buildAttendanceSnapshot'
import { type Attendance, StandupAttendanceDialog } from './StandupAttendanceDialog'
import type { OpenCommit } from './StandupDetailDialog'
import { StandupMeeting } from './StandupMeeting'
import { useMeetingMedia } from './useMeetingMedia'

export interface StandupRunnerProps {
  /** The members' activity. The team in it says who transcribes the meeting. */
  activity: TeamActivityResult
  brief?: TeamBrief
  /** Settles when every name and cue has an audio clip, or with the reason why some have none. */
  speaking?: Promise<string | undefined>
  /** Shows the diff of a commit that somebody opens. */
  renderCommit: (open: OpenCommit) => ReactNode
  /** Called when the meeting is over or wasn't started at all, with what its transcript lacks, if anything. */
  onEnd: (loss?: string) => void
  onPresentationActiveChange?: (active: boolean) => void
}

/** Holds a standup: first asks who is present, then leads through the meeting to its end. */
export function StandupRunner({
  activity,
  brief,
  speaking,
  renderCommit,
  onEnd,
  onPresentationActiveChange,
}: StandupRunnerProps) {
  const [started, setStarted] = useState<{ presentIds: string[]; run: Promise<string> }>()
  const { avatars, clips } = useMeetingMedia(activity.team, started !== undefined)
  const clipFailure = useNewestReply(speaking, failure => failure)

  const begin = ({ orderedIds, presentIds }: Attendance) => {
    const members = new Map(activity.members.map(({ member }) => [member.id, member]))
    const attendance = buildAttendanceSnapshot(orderedIds, presentIds, members)
    const run = window.quartzMill
      .createStandupRun({ teamId: activity.team.id, attendance })
      .then(({ id }) => id)
    setStarted({ presentIds: orderedIds.filter(id => presentIds.has(id)), run })
  }

  if (!started)
    return (
      <StandupAttendanceDialog
        participants={activity.members}
        clipFailure={clipFailure}
        avatarUrls={avatars}
        onCancel={() => onEnd()}
        onStart={begin}
      />
    )
  return (
    <StandupMeeting
      initialActivity={activity}
      brief={brief}
      avatarUrls={avatars}
      clips={clips}
      participantIds={started.presentIds}
      run={started.run}
      renderCommit={renderCommit}
      onEnd={onEnd}
      onPresentationActiveChange={onPresentationActiveChange}
    />
  )
}

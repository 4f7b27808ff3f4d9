import { type ReactNode, useState } from 'react'
import type { TeamActivityResult, TeamBrief } from '../../../shared/insights/teamActivity'
import { useNewestReply } from '../../foundation/useNewestReply'
import { buildAttendanceSnapshot } from './buildAttendanceSnapshot'
import { type Attendance, StandupAttendanceDialog } from './StandupAttendanceDialog'
import type { OpenCommit } from './StandupDetailDialog'
import { StandupMeeting } from './StandupMeeting'
import { useMeetingMedia } from './useMeetingMedia'

export interface StandupRunnerProps {
  /** Its team says by whom the meeting is written down. */
  activity: TeamActivityResult
  brief?: TeamBrief
  /** Settles when all names and cues are spoken, or with why some are missing. */
  speaking?: Promise<string | undefined>
  /** Shows the diff of a commit that somebody opens. */
  renderCommit: (open: OpenCommit) => ReactNode
  /** The meeting is over, or nobody started it. Called with what the transcript lacks, if anything. */
  onEnd: (loss?: string) => void
  onPresentationActiveChange?: (active: boolean) => void
}

/** A standup from the question who is here to its end. */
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

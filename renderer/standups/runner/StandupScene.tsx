/*
 * Picks the one view that belongs to the meeting's phase and passes it the data it needs. The
 * meeting comes in from useMeeting as a whole, and introduce and leave are handed to the buttons
 * that move it on. The one state kept here is the opened ticket or commit, which useStandupDetail
 * holds and which is reachable only during a participant's turn.
 */
import type { ReactNode } from 'react'
import type { TeamBrief } from '../../../shared/insights/teamActivity'
import { Button } from '../../foundation/components/Button'
import { EmptyState } from '../../foundation/components/EmptyState'
import { Spinner } from '../../foundation/components/Spinner'
import { type OpenCommit, StandupDetailDialog } from './StandupDetailDialog'
import { StandupIntroCard } from './StandupIntroCard'
import { StandupOpeningScreen } from './StandupOpeningScreen'
import { StandupParkingLotPanel } from './StandupParkingLotPanel'
import { StandupParticipantPanel } from './StandupParticipantPanel'
import type { useMeeting } from './useMeeting'
import { useStandupDetail } from './useStandupDetail'

interface StandupSceneProps {
  meeting: ReturnType<typeof useMeeting>
  brief?: TeamBrief
  avatarUrls?: ReadonlyMap<string, string>
  renderCommit: (open: OpenCommit) => ReactNode
  onEnd: () => void
}

/**
 * Stands in when no pictures are given, so lookups need no check and simply find nothing.
 */
const NO_PICTURES: ReadonlyMap<string, string> = new Map()

/** What the stage shows at the meeting's current step. A ticket or commit that was opened closes with the step. */
export function StandupScene({
  meeting: { step, participants, current, activity, transcript, isSpoken, introduce, leave },
  brief,
  avatarUrls = NO_PICTURES,
  renderCommit,
  onEnd,
}: StandupSceneProps) {
  // Hooks have to run in the same order on every render, so this stands above the early returns
  // although just the last view uses it. StandupMeeting's key remounts the scene at each step,
  // which clears the detail.
  const { detail, loaded, openTicket, openCommit, close } = useStandupDetail()
  const { phase } = step
  // While isSpoken is undefined nothing is drawn, since it isn't settled yet whether the title
  // should arrive or stand still.
  if (phase === 'opening')
    return (
      isSpoken !== undefined && (
        <StandupOpeningScreen
          participants={participants}
          avatarUrlsByParticipantId={avatarUrls}
          isStill={!isSpoken}
        />
      )
    )
  if (phase === 'parking_lot') return <StandupParkingLotPanel isTranscribed={transcript.isKept} />
  if (phase === 'finished')
    return (
      <div className="standup-finishing">
        <p>
          <Spinner size={28} />
          Finishing the transcript…
        </p>
        {transcript.notice && <p className="standup-finishing__trouble">{transcript.notice}</p>}
        <Button onClick={leave}>Continue in the background</Button>
      </div>
    )
  // This check follows the phases that need no participant. A new activity window can leave the
  // list empty in the middle of a meeting, and the button then offers a way out.
  if (!current)
    return (
      <EmptyState title="No attendees selected" actions={<Button onClick={onEnd}>End standup</Button>}>
        End this standup or start again with at least one participant.
      </EmptyState>
    )

  const { member } = current
  const avatarUrl = avatarUrls.get(member.id)
  if (phase === 'intro')
    return (
      <StandupIntroCard avatarUrl={avatarUrl} participant={member} isStill={!isSpoken} onSkip={introduce} />
    )
  // Tickets of all members are gathered, because a participant may have commented on or moved a
  // ticket listed under somebody else.
  const tickets = activity.members.flatMap(entry => entry.tickets)
  return (
    <>
      <StandupParticipantPanel
        activity={current}
        avatarUrl={avatarUrl}
        brief={brief?.members.find(({ memberId }) => memberId === member.id)}
        ticketsById={new Map(tickets.map(ticket => [ticket.id, ticket]))}
        selectedCommitId={detail?.kind === 'commit' ? detail.commit.id : undefined}
        onOpenTicket={openTicket}
        onOpenCommit={openCommit}
      />
      {detail && (
        <StandupDetailDialog detail={detail} loaded={loaded} renderCommit={renderCommit} onClose={close} />
      )}
    </>
  )
}

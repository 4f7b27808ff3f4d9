/*
 * Shows the standup screens: a participant panel, the parking lot and a live transcript stand
 * still on the page, and a button opens the full runner over the same sample activity and brief.
 * Loading the module first puts sample functions on window.quartzMill.
 */
import { useState } from 'react'
import { CommitDiffPanel } from '../../development/diff/CommitDiffPanel'
import { Button } from '../../foundation/components/Button'
import { StandupParkingLotPanel } from '../../standups/runner/StandupParkingLotPanel'
import { StandupParticipantPanel } from '../../standups/runner/StandupParticipantPanel'
import { StandupRunner } from '../../standups/runner/StandupRunner'
import { StandupTranscriptPanel } from '../../standups/runner/StandupTranscriptPanel'
import { sampleActivity, sampleBrief, sampleTranscript, standupBridge } from '../sampleStandup'
import { useShownTheme } from '../useShownTheme'

export const title = 'Standup'
export const order = 207

// Runs at import, so the sample functions are in place before this section renders. The spread
// keeps what is already on the bridge, and an entry of the same name is replaced by the one from
// standupBridge.
Object.assign(window, { quartzMill: { ...window.quartzMill, ...standupBridge } })

const nothing = () => {}

export function Section() {
  // The runner is mounted only while this is true, so ending it discards its state and the next
  // start begins afresh. The still panels need at least one member in the activity and three
  // transcript segments, because they read those positions without a check.
  const [isRunning, setIsRunning] = useState(false)
  const themeId = useShownTheme()
  return (
    <>
      <div className="gallery__line">
        <Button onClick={() => setIsRunning(true)}>Start</Button>
      </div>
      <div className="gallery__view">
        <div className="standup-stage__scene qm-scroll">
          <StandupParticipantPanel
            activity={sampleActivity.members[0]!}
            brief={sampleBrief.members[0]}
            ticketsById={new Map(sampleActivity.members[0]!.tickets.map(ticket => [ticket.id, ticket]))}
            onOpenTicket={nothing}
            onOpenCommit={nothing}
          />
          <StandupParkingLotPanel isTranscribed />
        </div>
        <StandupTranscriptPanel
          segments={sampleTranscript}
          activeKey={sampleTranscript[2]!.key}
          state={{ status: 'active', isCapturing: true, hasMic: true, hasSystemSound: false }}
          isMicOn
          provider="deepgram"
        />
      </div>
      {isRunning && (
        <StandupRunner
          activity={sampleActivity}
          brief={sampleBrief}
          renderCommit={open => <CommitDiffPanel {...open} themeId={themeId} />}
          onEnd={() => setIsRunning(false)}
        />
      )}
    </>
  )
}

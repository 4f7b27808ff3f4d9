/*
 * Renders a fixed invitation to the open discussion, and adds the sentence about transcription
 * only if isTranscribed is true, so that nobody is told of a record that isn't kept.
 */
import { MessagesSquare } from 'lucide-react'

/** Shown during the open discussion, once every participant has spoken. */
export function StandupParkingLotPanel({ isTranscribed }: { isTranscribed: boolean }) {
  return (
    <div className="standup-floor">
      <span className="standup-floor__icon">
        <MessagesSquare />
      </span>
      <div>
        <p className="standup-stage__label">General discussion</p>
        <h2 className="standup-intro__name">Parking lot</h2>
        <p className="standup-floor__text">
          Open floor — raise larger issues, blockers, or decisions for the team.
          {isTranscribed && ' This discussion is transcribed and saved with the standup notes.'}
        </p>
      </div>
    </div>
  )
}

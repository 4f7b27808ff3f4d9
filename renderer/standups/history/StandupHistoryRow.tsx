/*
 * Draws one standup run as a list item with its day, its start time, its progress, who attended,
 * and buttons for replay and notes. What it shows is derived anew from the run at each render, and
 * it keeps no state. A run without a completion time counts as in progress only while endingNotes
 * finds work under its id. Both buttons just call back, so whoever draws the row decides what
 * opens.
 */
import { FileText, History } from 'lucide-react'
import type { StandupRun } from '../../../shared/standups/standupRuns'
import { Avatar } from '../../foundation/components/Avatar'
import { Button } from '../../foundation/components/Button'
import { endingNotes } from '../endingRuns'
import { formatRunDate } from './formatRunDate'

interface StandupHistoryRowProps {
  run: StandupRun
  /** The members' pictures, by member id. */
  avatars: ReadonlyMap<string, string>
  onReplay: () => void
  onOpenNotes: () => void
}

export function StandupHistoryRow({ run, avatars, onReplay, onOpenNotes }: StandupHistoryRowProps) {
  // toSorted makes a copy, so the run's own attendance keeps its order. The two filters below
  // preserve this order, and so the faces and the names in the absence tooltip both follow
  // sortOrder.
  const attendance = run.attendance.toSorted((a, b) => a.sortOrder - b.sortOrder)
  // With five entries of which four are present, the row shows 4/5, four faces and "1 absent".
  const present = attendance.filter(entry => entry.present)
  const absent = attendance.filter(entry => !entry.present)
  const day = formatRunDate(run.runDate)
  // The time is converted to the reader's time zone, while the day above is a calendar date that
  // isn't shifted. Far from where the standup was held, the two may therefore not belong to the
  // same local day.
  const time = new Date(run.startedAt).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })
  return (
    <li className="standup-run">
      <span className="standup-run__day">{day}</span>
      <span className="standup-run__time number muted">{time}</span>
      {run.completedAt ? (
        <span className="muted">Completed</span>
      ) : endingNotes.find(run.id) ? (
        <span className="standup-run__state" data-tone="info">
          In progress
        </span>
      ) : (
        // The run was never completed, for instance because its window was closed, and nobody will complete it now.
        <span className="muted cut">
          In progress<span> when last seen</span>
        </span>
      )}
      <span className="number" data-tooltip={`${present.length} of ${attendance.length} present`}>
        {present.length}/{attendance.length}
      </span>
      <span className="standup-run__people">
        {present.map(({ memberId, displayName }) => (
          <span key={memberId} className="standup-run__face">
            <Avatar name={displayName} url={avatars.get(memberId)} tooltip={displayName} />
          </span>
        ))}
        {absent.length > 0 && (
          <span
            className="standup-run__absent muted"
            data-tooltip={`Absent: ${absent.map(({ displayName }) => displayName).join(', ')}`}
          >
            {absent.length} absent
          </span>
        )}
      </span>
      <span className="standup-run__tools">
        <Button
          small
          look="ghost"
          icon={History}
          tooltip="Replay this standup"
          aria-label={`Replay ${day}, ${time}`}
          onClick={onReplay}
        >
          Replay
        </Button>
        <Button
          small
          look="ghost"
          icon={FileText}
          tooltip="Open notes"
          aria-label={`Notes ${day}, ${time}`}
          onClick={onOpenNotes}
        >
          Notes
        </Button>
      </span>
    </li>
  )
}

/*
 * Asks who takes part in a meeting and in which order they speak. Order and presence are kept
 * apart: dragging and shuffling change only the list of ids, the checkboxes only the set. Both
 * stay in local state until Start hands them over together; cancelling passes nothing on.
 */
import './standupAttendance.css'
import { GripVertical, Shuffle } from 'lucide-react'
import { useState } from 'react'
import type { TeamMemberActivity } from '../../../shared/insights/teamActivity'
import { Avatar } from '../../foundation/components/Avatar'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Checkbox } from '../../foundation/components/Checkbox'
import { Dialog } from '../../foundation/components/Dialog'
import { EmptyState } from '../../foundation/components/EmptyState'
import { useReorder } from '../useReorder'
import { moveItem, shuffled } from './reorder'

export interface Attendance {
  /** Everyone, in the order in which they would speak. */
  orderedIds: string[]
  /**
   * Whoever is absent still has a place in `orderedIds`, so the order alone doesn't tell who
   * speaks.
   */
  presentIds: ReadonlySet<string>
}

interface StandupAttendanceDialogProps {
  participants: readonly TeamMemberActivity[]
  avatarUrls?: ReadonlyMap<string, string>
  clipFailure?: string
  onCancel: () => void
  onStart: (selection: Attendance) => void
}

export function StandupAttendanceDialog({
  participants,
  avatarUrls,
  clipFailure,
  onCancel,
  onStart,
}: StandupAttendanceDialogProps) {
  // Taken from the participants on the first render only. Later changes to that prop neither add
  // ids nor undo what the user has reordered.
  const [orderedIds, setOrderedIds] = useState(() => participants.map(({ member }) => member.id))
  // Everybody counts as present until unticked.
  const [presentIds, setPresentIds] = useState<ReadonlySet<string>>(() => new Set(orderedIds))
  // Built anew on each render, so names follow the props while the order follows the state.
  const members = new Map(participants.map(({ member }) => [member.id, member]))

  const setPresent = (id: string, isPresent: boolean) => {
    // Taking the id out first keeps it from being listed twice. With a and b present, unticking a
    // leaves b, and ticking it again gives b, a. That order has no effect, since the rows and the
    // speaking order come from `orderedIds`.
    const others = [...presentIds].filter(present => present !== id)
    // It has to be a new set: React skips the update when it is given the same object again.
    setPresentIds(new Set(isPresent ? [...others, id] : others))
  }
  // The updater gets the newest order, so two moves before the next render build on each other.
  const { rowProps, handleProps } = useReorder((from, to) => setOrderedIds(ids => moveItem(ids, from, to)))

  return (
    <Dialog label="Attendance" title="Who's here today" className="standup-attendance" onClose={onCancel}>
      {participants.length === 0 && <EmptyState>This team has no members yet.</EmptyState>}
      <ol className="standup-attendance__list qm-scroll">
        {orderedIds.map((id, index) => {
          // Undefined once the participants no longer include this id. The row is then left out,
          // while the id keeps its place in the order.
          const member = members.get(id)
          return (
            member && (
              <li key={id} className="standup-attendance__row" {...rowProps(index)}>
                <button
                  type="button"
                  className="standup-attendance__handle"
                  aria-label={`Drag to reorder participant: ${member.displayName}, ${index + 1} of ${orderedIds.length}`}
                  {...handleProps(index)}
                >
                  <GripVertical />
                </button>
                <Checkbox
                  checked={presentIds.has(id)}
                  onChange={isPresent => setPresent(id, isPresent)}
                  className="standup-attendance__member"
                >
                  <Avatar large name={member.displayName} url={avatarUrls?.get(id)} />
                  <span className="cut">{member.displayName}</span>
                </Checkbox>
              </li>
            )
          )
        })}
      </ol>
      <footer className="qm-dialog__foot">
        <Button icon={Shuffle} onClick={() => setOrderedIds(shuffled)}>
          Randomize
        </Button>
        <Button
          autoFocus
          look="primary"
          className="push"
          disabled={!orderedIds.some(id => presentIds.has(id))}
          onClick={() => onStart({ orderedIds, presentIds })}
        >
          Start
        </Button>
      </footer>
      {/* The warning comes late. At the end of the dialog it moves nothing that somebody is about to click. */}
      {clipFailure && <Banner tone="warn">Not every name can be spoken. {clipFailure}</Banner>}
    </Dialog>
  )
}

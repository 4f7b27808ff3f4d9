import './standupAttendance.css'
import { GripVertical, Shuffle } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import type { TeamMemberActivity } from '../../../shared/teamActivity'
import { Avatar } from '../../foundation/components/Avatar'
import { Button } from '../../foundation/components/Button'
import { Checkbox } from '../../foundation/components/Checkbox'
import { Dialog } from '../../foundation/components/Dialog'
import { moveItem, shuffled } from './reorder'

export interface Attendance {
  /** Everyone, in the order in which they would speak. */
  orderedIds: string[]
  presentIds: ReadonlySet<string>
}

interface StandupAttendanceDialogProps {
  participants: readonly TeamMemberActivity[]
  avatarUrls?: ReadonlyMap<string, string>
  onCancel: () => void
  onStart: (selection: Attendance) => void
}

export function StandupAttendanceDialog({
  participants,
  avatarUrls,
  onCancel,
  onStart,
}: StandupAttendanceDialogProps) {
  const [orderedIds, setOrderedIds] = useState(() => participants.map(({ member }) => member.id))
  const [presentIds, setPresentIds] = useState<ReadonlySet<string>>(() => new Set(orderedIds))
  const [dragged, setDragged] = useState<number>()
  const members = new Map(participants.map(({ member }) => [member.id, member]))

  const setPresent = (id: string, isPresent: boolean) => {
    const others = [...presentIds].filter(present => present !== id)
    setPresentIds(new Set(isPresent ? [...others, id] : others))
  }
  const move = (from: number, to: number) => setOrderedIds(ids => moveItem(ids, from, to))
  const moveByKey = (event: KeyboardEvent<HTMLElement>, index: number) => {
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
    if (!step) return
    event.preventDefault()
    const handle = event.currentTarget
    // An element that is put elsewhere loses the focus.
    flushSync(() => move(index, index + step))
    handle.focus()
  }

  return (
    <Dialog label="Attendance" title="Who's here today" className="standup-attendance" onClose={onCancel}>
      <ol className="standup-attendance__list qm-scroll">
        {orderedIds.map((id, index) => {
          const member = members.get(id)
          return (
            member && (
              <li
                key={id}
                className="standup-attendance__row"
                data-dragging={dragged === index || undefined}
                onDragOver={event => event.preventDefault()}
                onDrop={event => {
                  event.preventDefault()
                  const from = dragged ?? Number.parseInt(event.dataTransfer.getData('text/plain'), 10)
                  move(from, index)
                  setDragged(undefined)
                }}
              >
                <button
                  type="button"
                  className="standup-attendance__handle"
                  aria-label="Drag to reorder participant"
                  draggable
                  onKeyDown={event => moveByKey(event, index)}
                  onDragStart={event => {
                    event.dataTransfer.effectAllowed = 'move'
                    event.dataTransfer.setData('text/plain', String(index))
                    event.dataTransfer.setDragImage(event.currentTarget.parentElement!, 12, 20)
                    setDragged(index)
                  }}
                  onDragEnd={() => setDragged(undefined)}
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
    </Dialog>
  )
}

/*
 * Puts the small marks side by side: statuses, priorities, pills, chips, dots, avatars, a spinner
 * and keys. The section holds no state and passes fixed values, so it renders the same each time.
 */
import { TrendingUp, Wrench } from 'lucide-react'
import { Avatar } from '../../foundation/components/Avatar'
import { PriorityMark } from '../../foundation/components/PriorityMark'
import { Spinner } from '../../foundation/components/Spinner'
import { StatusMark } from '../../foundation/components/StatusMark'

export const title = 'Marks'
export const order = 4

/**
 * The status text is separate from its category: 'In Review' is drawn as in_progress, and 'Waiting
 * on bank' falls under other. The priority line includes undefined, the case of a ticket without a
 * priority, and the last avatar has no name, the case of an unassigned ticket.
 */
export function Section() {
  // Pills and dots take their tone from the data-tone attribute, and the two sets differ: pills
  // are shown with info and none, dots with off. Chips come as plain spans and as a button, with
  // the same class on both.
  return (
    <>
      <div className="gallery__line">
        <StatusMark category="todo">To Do</StatusMark>
        <StatusMark category="in_progress">In Review</StatusMark>
        <StatusMark category="done">Done</StatusMark>
        <StatusMark category="other">Waiting on bank</StatusMark>
      </div>
      <div className="gallery__line">
        <PriorityMark priority="highest">Highest</PriorityMark>
        <PriorityMark priority="high">High</PriorityMark>
        <PriorityMark priority="medium">Medium</PriorityMark>
        <PriorityMark priority="low">Low</PriorityMark>
        <PriorityMark priority="lowest">Lowest</PriorityMark>
        <PriorityMark priority={undefined}>No priority</PriorityMark>
      </div>
      <div className="gallery__line">
        <span className="qm-pill" data-tone="ok">
          <TrendingUp /> 9/wk
        </span>
        <span className="qm-pill" data-tone="warn">
          Legacy local
        </span>
        <span className="qm-pill" data-tone="bad">
          closed
        </span>
        <span className="qm-pill" data-tone="info">
          active
        </span>
        <span className="qm-pill" data-tone="none">
          future
        </span>
        <span className="qm-chip">incident-2291</span>
        <span className="qm-chip">
          <Wrench /> search tickets
        </span>
        <button type="button" className="qm-chip">
          Space · PAY
        </button>
      </div>
      <div className="gallery__line">
        {['ok', 'warn', 'bad', 'off'].map(tone => (
          <span key={tone} className="qm-dot" data-tone={tone} />
        ))}
        <Avatar name="Ines Carvalho" tooltip="Ines Carvalho" />
        <Avatar name="Oluwaseun Adebayo-Whitfield" large tooltip="Oluwaseun Adebayo-Whitfield" />
        <Avatar tooltip="Unassigned" />
        <Spinner />
        <span className="key">PAY-1482</span>
        <span className="key">9f31c07</span>
      </div>
    </>
  )
}

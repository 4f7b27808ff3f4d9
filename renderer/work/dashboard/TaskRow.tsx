import './taskRow.css'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { StatusMark } from '../../foundation/components/StatusMark'
import { joinClassNames } from '../../foundation/joinClassNames'
import { excerptOf } from '../../model/excerptOf'
import { storyPointsOf } from '../../model/sprintSummary'

interface TaskRowProps {
  ticket: Ticket
  /** What the row stands under: a status of this name is said there. */
  group?: string
  selected: boolean
  onSelect: () => void
}

export function TaskRow({ ticket, group, selected, onSelect }: TaskRowProps) {
  const { key, title, description, status, assignee } = ticket
  const excerpt = excerptOf(description.body)
  const points = storyPointsOf(ticket)
  return (
    <button
      type="button"
      className={joinClassNames('qm-row ticket-row task-row', selected && 'qm-row--selected')}
      aria-current={selected || undefined}
      onClick={onSelect}
    >
      <span className="cut">{title}</span>
      {excerpt && (
        // A teaser: the empty tooltip keeps it from covering the rows below with the rest. Whoever listens hears who
        // has the ticket and how it stands, without three sentences before.
        <span className="task-row__text cut" data-tooltip="" aria-hidden>
          {excerpt}
        </span>
      )}
      <span className="task-row__meta">
        <span className="key">{key}</span>
        {status.name !== group && (
          <StatusMark category={status.category}>
            <span className="cut">{status.name}</span>
          </StatusMark>
        )}
        {assignee && <span className="cut">{assignee.displayName}</span>}
        {points !== 0 && <span>{points} pts</span>}
      </span>
    </button>
  )
}

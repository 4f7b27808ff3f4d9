import './taskRow.css'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { StatusMark } from '../../foundation/components/StatusMark'
import { joinClassNames } from '../../foundation/joinClassNames'
import { excerptOf } from '../../model/excerptOf'
import { storyPointsOf } from '../../model/sprintSummary'

interface TaskRowProps {
  ticket: Ticket
  /** The heading above the row. A status of the same name isn't repeated in the row. */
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
        // The empty tooltip keeps the whole text from opening over the rows below. The excerpt isn't read out, so that
        // whoever listens hears at once who has the ticket and how it stands.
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

/*
 * Offers the three ticket fields that are picked from a list, each as a labelled select. The
 * current value comes from the ticket, the options and permissions from Jira's edit metadata, and
 * the pending choice from the edits. A pick is reported as a change of that one field, and the
 * ticket itself stays untouched.
 */
import type { Ticket } from '../../../shared/jiraTickets'
import { Select } from '../../foundation/controls/select/Select'
import { joinClassNames } from '../../foundation/joinClassNames'
import { UNASSIGNED_ASSIGNEE_ID } from '../../model/assignees'
import { boardPriorityLabel } from '../../model/priorities'
import type { TicketEdits } from './model/ticketEdits'
import type { EditChoices } from './useEditMetadata'

interface TicketChoicesProps {
  ticket: Ticket
  choices: EditChoices
  edits: TicketEdits
  onChange: (edits: Partial<TicketEdits>) => void
}

/** Status, assignee and priority. The first option of each is what the ticket has now, and changes nothing. */
export function TicketChoices({ ticket, choices, edits, onChange }: TicketChoicesProps) {
  // Options are undefined until the metadata has loaded, and transitions also while they belong to
  // an earlier status. The empty defaults then leave the status select disabled with just its
  // current value. The other two go by permission, not by the length of their lists.
  const { canEdit, transitionOptions = [], assigneeOptions = [], priorityOptions = [] } = choices
  return (
    <div className="qm-readouts ticket-fields">
      <Choice
        label="Status"
        current={ticket.status.name}
        options={transitionOptions.map(({ id, to }) => ({ value: id, label: to.name }))}
        disabled={transitionOptions.length === 0}
        value={edits.transitionId}
        onChange={transitionId => onChange({ transitionId })}
      />
      <Choice
        label="Assignee"
        className="ticket-field--wide"
        current={ticket.assignee?.displayName ?? 'Unassigned'}
        options={[
          { value: UNASSIGNED_ASSIGNEE_ID, label: 'Unassigned' },
          ...assigneeOptions.map(({ id, displayName }) => ({ value: id, label: displayName })),
        ]}
        disabled={!canEdit('assignee')}
        value={edits.assigneeId}
        onChange={assigneeId => onChange({ assigneeId })}
      />
      <Choice
        label="Priority"
        current={ticket.priority ? boardPriorityLabel(ticket.priority) : 'None'}
        options={priorityOptions.map(({ id, name }) => ({ value: id, label: name }))}
        disabled={!canEdit('priority')}
        value={edits.priorityId}
        onChange={priorityId => onChange({ priorityId })}
      />
    </div>
  )
}

interface ChoiceProps {
  label: string
  className?: string
  current: string
  options: { value: string; label: string }[]
  disabled: boolean
  /**
   * The id of the picked option, or an empty string for no change. That is why removing the
   * assignee has an id of its own among the options: the empty value is already taken.
   */
  value: string
  onChange: (value: string) => void
}

/**
 * The rest, named select, carries disabled, value and onChange on to the Select. With the ticket
 * in "To Do" and value '', the added first option shows "To Do" and the field looks unchanged; a
 * value such as '31' selects that option and marks the field as changed. Picking the first option
 * again brings back '' and so withdraws the change.
 */
function Choice({ label, className, current, options, ...select }: ChoiceProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the select's button is inside
    <label
      className={joinClassNames(
        'qm-readout ticket-field',
        className,
        select.value && 'ticket-field--changed',
      )}
    >
      <span className="qm-readout__label">{label}</span>
      <Select variant="inline" options={[{ value: '', label: current }, ...options]} {...select} />
    </label>
  )
}

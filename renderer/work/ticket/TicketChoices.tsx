/*
 * Turns the ticket's current values and the loaded options into three selects, and reports each
 * pick as a partial edit. In every select the empty string stands for the current value, so
 * picking the first option takes an earlier choice back. Options equal to the current value are
 * filtered out, as they would otherwise be listed twice. The edits belong to the parent; nothing
 * is stored here.
 */
import type { ReactNode } from 'react'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { Avatar } from '../../foundation/components/Avatar'
import { PriorityMark } from '../../foundation/components/PriorityMark'
import { StatusMark } from '../../foundation/components/StatusMark'
import { Select } from '../../foundation/controls/select/Select'
import { joinClassNames } from '../../foundation/joinClassNames'
import { UNASSIGNED_ASSIGNEE_ID } from '../../model/assignees'
import { boardPriorityLabel } from '../../model/priorities'
import type { TicketChoice, TicketEdits } from './model/ticketEdits'
import type { EditChoices } from './useEditMetadata'

interface TicketChoicesProps {
  ticket: Ticket
  choices: EditChoices
  edits: TicketEdits
  onChange: (edits: Partial<TicketEdits>) => void
}

/** Status, assignee and priority. The first option of each is what the ticket has now, and changes nothing. */
export function TicketChoices({ ticket, choices, edits, onChange }: TicketChoicesProps) {
  // Before an answer arrives the lists are empty, and each select still has the option for its
  // current value.
  const { canEdit, isLoading, transitionOptions = [], assigneeOptions = [], priorityOptions = [] } = choices
  // Assignee and priority may be missing. The first option then reads 'Unassigned' or 'None', and
  // the filters let every loaded option through.
  const { status, assignee, priority } = ticket
  // Ties a select to its field in the edits. The stored name serves as placeholder when a choice
  // is restored before the options that contain it are loaded.
  const inputsOf = (field: TicketChoice) => ({
    value: edits[field],
    placeholder: edits.chosenNames[field],
    // Id and name are stored together: picking In Review gives transitionId '31' and the name 'In
    // Review'. The other names are copied first, because a bare object would lose those of the
    // other two fields.
    onChoose: ({ value, label }: MarkedOption) =>
      onChange({ [field]: value, chosenNames: { ...edits.chosenNames, [field]: label } }),
  })
  return (
    <div className="qm-readouts ticket-fields">
      <Choice
        label="Status"
        options={[
          { value: '', label: status.name, mark: <StatusMark category={status.category} /> },
          ...transitionOptions
            .filter(({ to }) => to.id !== status.id)
            .map(({ id, to }) => ({
              value: id,
              label: to.name,
              mark: <StatusMark category={to.category} />,
            })),
        ]}
        busy={choices.areTransitionsLoading}
        disabled={transitionOptions.length === 0}
        {...inputsOf('transitionId')}
      />
      <Choice
        label="Assignee"
        className="ticket-field--wide"
        options={[
          personOption('', assignee),
          ...(assignee ? [personOption(UNASSIGNED_ASSIGNEE_ID)] : []),
          ...assigneeOptions
            // The ticket's assignee has the id under which a person is stored here. It ends with Jira's own id.
            .filter(({ id }) => !assignee?.id.endsWith(`:${id}`))
            .map(person => personOption(person.id, person)),
        ]}
        busy={isLoading}
        disabled={!canEdit('assignee')}
        {...inputsOf('assigneeId')}
      />
      <Choice
        label="Priority"
        options={[
          {
            value: '',
            label: priority ? boardPriorityLabel(priority) : 'None',
            mark: <PriorityMark priority={priority} />,
          },
          ...priorityOptions
            .filter(option => !priority || option.priority !== priority)
            .map(option => ({
              value: option.id,
              label: option.priority ? boardPriorityLabel(option.priority) : option.name,
              mark: <PriorityMark priority={option.priority} />,
            })),
        ]}
        busy={isLoading}
        disabled={!canEdit('priority')}
        {...inputsOf('priorityId')}
      />
    </div>
  )
}

interface MarkedOption {
  /**
   * What goes into the edits: an id, or the empty string for no change.
   */
  value: string
  label: string
  /** The sign before the label, as on the ticket's card. */
  mark: ReactNode
}

/**
 * Without a person this is the 'Unassigned' option. It is used with an empty value when nobody is
 * assigned, and with its own id when picking it would remove the assignee; the two cases exclude
 * each other.
 */
function personOption(value: string, person?: { displayName: string; avatarUrl?: string }): MarkedOption {
  const mark = <Avatar name={person?.displayName} url={person?.avatarUrl} />
  return { value, label: person?.displayName ?? 'Unassigned', mark }
}

interface ChoiceProps {
  label: string
  className?: string
  options: MarkedOption[]
  busy: boolean
  disabled: boolean
  value: string
  placeholder?: string
  /**
   * Gets the whole option and not just its value, since the label is stored too.
   */
  onChoose: (option: MarkedOption) => void
}

/**
 * The rest in select holds value, placeholder, busy and disabled, which go on to the Select as
 * they are.
 */
function Choice({ label, className, options, onChoose, ...select }: ChoiceProps) {
  // Finds nothing while a restored choice waits for its options, so its mark stays empty until
  // then.
  const find = (value: string) => options.find(option => option.value === value)
  const markOf = (value: string) => find(value)?.mark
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
      <Select
        variant="inline"
        options={options}
        leadingIcon={markOf(select.value)}
        renderOptionLeading={({ value }) => markOf(value)}
        onChange={value => onChoose(find(value)!)}
        {...select}
      />
    </label>
  )
}

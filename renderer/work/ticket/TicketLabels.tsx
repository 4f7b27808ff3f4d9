/*
 * Shows a ticket's labels as chips that a click turns into one comma-separated text field. The
 * typed text belongs to the parent, while useInlineEditing holds whether the field is open.
 */
import { Button } from '../../foundation/components/Button'
import { parseLabels } from './model/buildTicketPatch'
import { useInlineEditing } from './useInlineEditing'

interface TicketLabelsProps {
  labels: string[]
  text: string
  editable: boolean
  /** Jira has yet to say whether the labels may be edited. */
  busy: boolean
  onChange: (text: string) => void
}

export function TicketLabels({ labels, text, editable, busy, onChange }: TicketLabelsProps) {
  // Escape restores the text from the saved labels: ['a', 'b'] becomes "a, b" again.
  const { editing, triggerProps, fieldProps } = useInlineEditing(() => onChange(labels.join(', ')), busy)
  if (editing && editable)
    return (
      <div className="ticket-labels">
        <input
          {...fieldProps}
          className="qm-input"
          aria-label="Labels"
          placeholder="label-one, label-two"
          value={text}
          onChange={event => onChange(event.target.value)}
        />
      </div>
    )

  // The chips follow the typed text, so unsaved changes show too. Passing labels keeps a saved
  // label with a comma in one piece, and parseLabels drops duplicates, which makes the label
  // usable as key.
  const chips = parseLabels(text, labels).map(label => (
    <span key={label} className="qm-chip">
      <span className="cut">{label}</span>
    </span>
  ))
  // Without labels this gives false, which React renders as nothing.
  if (!editable && !busy) return chips.length > 0 && <div className="ticket-labels">{chips}</div>
  if (chips.length > 0)
    return (
      <button type="button" className="ticket-labels" data-tooltip="Click to edit labels" {...triggerProps}>
        {chips}
      </button>
    )
  return (
    <div className="ticket-labels">
      <Button look="ghost" small {...triggerProps}>
        + Add labels
      </Button>
    </div>
  )
}

import { useInlineEditing } from './useInlineEditing'

interface TicketTitleProps {
  title: string
  text: string
  editable: boolean
  /** Jira has yet to say whether the title may be edited. */
  busy: boolean
  onChange: (text: string) => void
}

/** The field has several lines so that a long title wraps. The title itself holds no line breaks. */
export function TicketTitle({ title, text, editable, busy, onChange }: TicketTitleProps) {
  const { editing, triggerProps, fieldProps } = useInlineEditing(() => onChange(title), busy)
  if (editing && editable)
    return (
      <textarea
        {...fieldProps}
        className="qm-input task-detail__title-field"
        rows={1}
        aria-label="Title"
        value={text}
        onChange={event => onChange(event.target.value.replace(/\s*[\r\n]+\s*/g, ' '))}
      />
    )
  const shown = text || title
  return (
    <h2 className="task-detail__title">
      {editable || busy ? (
        <button type="button" data-tooltip="Click to edit title" {...triggerProps}>
          {shown}
        </button>
      ) : (
        <span className="selectable">{shown}</span>
      )}
    </h2>
  )
}

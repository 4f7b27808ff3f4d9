/*
 * Shows a ticket's description as formatted text, as a textarea while it is edited, or as a
 * placeholder when it is empty. The parent owns both the text and the editing flag: the pencil, a
 * click on the text and the placeholder button merely call onEdit, and each keystroke goes out
 * through onChange.
 */
import { Pencil } from 'lucide-react'
import type { MouseEvent } from 'react'
import { Heading } from '../../foundation/components/Heading'
import { IconButton } from '../../foundation/components/IconButton'
import { WrittenText } from '../../foundation/text/WrittenText'
import { keepTextOnEscape } from './keepTextOnEscape'

interface TicketDescriptionProps {
  /**
   * Compared with text to decide what Escape does; it is never displayed.
   */
  saved: string
  text: string
  editable: boolean
  /** Jira has yet to say whether the description may be edited. */
  busy: boolean
  /**
   * It wins over editable: if the right to edit goes away meanwhile, the textarea stays with its
   * text but is disabled.
   */
  editing: boolean
  onEdit: () => void
  onChange: (text: string) => void
}

export function TicketDescription({
  saved,
  text,
  editable,
  busy,
  editing,
  onEdit,
  onChange,
}: TicketDescriptionProps) {
  // Links and buttons inside the rendered text keep their own click. The target may be an element
  // nested in a link, hence closest. If getSelection gives null, that counts as nothing selected,
  // so the click still opens the field.
  const editUnlessUsed = ({ target }: MouseEvent) => {
    const used = target instanceof Element && target.closest('a, button')
    // Text that was just selected is there to be copied.
    if (editable && !used && getSelection()?.isCollapsed !== false) onEdit()
  }
  return (
    <section className="task-section">
      <header className="panel__head">
        <Heading line level={3} title="Description" />
        {(editable || busy) && !editing && (
          <IconButton
            small
            icon={Pencil}
            label="Edit description"
            className="push"
            busy={busy}
            onClick={onEdit}
          />
        )}
      </header>
      <div className="task-section__body">
        {editing ? (
          <textarea
            className="qm-input ticket-description__field"
            // biome-ignore lint/a11y/noAutofocus: it was just opened to write in
            autoFocus
            aria-label="Description"
            disabled={!editable}
            value={text}
            onChange={event => onChange(event.target.value)}
            onKeyDown={event => {
              // Unchanged text has nothing to lose, so that Escape is left to whoever handles it
              // further up.
              if (text !== saved) keepTextOnEscape(event)
            }}
          />
        ) : text ? (
          // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the pencil does the same
          <div onClick={editUnlessUsed}>
            <WrittenText content={text} />
          </div>
        ) : editable || busy ? (
          <button
            type="button"
            className="muted"
            aria-disabled={busy || undefined}
            onClick={busy ? undefined : onEdit}
          >
            No description. Click to add one.
          </button>
        ) : (
          <p className="muted">No description.</p>
        )}
      </div>
    </section>
  )
}

/*
 * Shows a dialog that lets the user confirm a ticket's move in Jira. The parent loads the
 * transitions, does the writing and reports progress through moveState and message; the dialog
 * narrows the transitions to the target statuses and keeps the user's choice. Confirming calls
 * onMove with a transition id, not a status id, and leaves closing to the parent.
 */
import './boardMoveDialog.css'
import { useState } from 'react'
import type { Ticket, TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { Dialog } from '../../foundation/components/Dialog'
import { Spinner } from '../../foundation/components/Spinner'
import { StatusMark } from '../../foundation/components/StatusMark'
import { filterTransitionsByTargetStatusIds } from './model/columns'

export interface BoardMoveDialogProps {
  ticket: Ticket
  /**
   * Undefined until the transitions are known. The note that Jira returned none waits for it, so
   * that it does not show too early.
   */
  metadata?: TicketEditMetadata
  /**
   * Loading replaces the note about missing transitions with a spinner, saving locks the controls,
   * and error only changes the tone of the message.
   */
  moveState: 'idle' | 'loading' | 'saving' | 'error'
  message?: string
  /**
   * The statuses of the column where the ticket was dropped, by which the transitions are
   * narrowed.
   */
  targetStatusIds?: string[]
  onClose: () => void
  onMove: (transitionId: string) => void
}

/** Asks by which of Jira's transitions a ticket gets into the column where it was dropped. */
export function BoardMoveDialog({
  ticket,
  metadata,
  moveState,
  message,
  targetStatusIds,
  onClose,
  onMove,
}: BoardMoveDialogProps) {
  // The choice carries the ticket's id, so it counts for that ticket alone. If the dialog stays
  // mounted and gets another ticket, nothing is chosen there, even if both offer the same
  // transition id.
  const [choice, setChoice] = useState<{ ticketId: string; transitionId: string }>()
  // While Jira writes, closing, cancelling, choosing and confirming are all disabled, so a second
  // move cannot be started from here.
  const saving = moveState === 'saving'
  // Worked out anew on each render. The choice is then looked up in this list, so one that is no
  // longer offered drops out and the Move Task button is disabled.
  const transitions = filterTransitionsByTargetStatusIds(metadata, targetStatusIds)
  // A single transition needs no choice.
  const chosen =
    transitions.length === 1
      ? transitions[0]
      : transitions.find(({ id }) => choice?.ticketId === ticket.id && choice.transitionId === id)
  // Escape and a click on the backdrop are switched off in every state, which leaves the dialog's
  // buttons as the ways to close it.
  return (
    <Dialog
      label="Move Task"
      title={ticket.key}
      note={ticket.title}
      ariaLabel={`Move ${ticket.key} ${ticket.title}`}
      className="board-move"
      closeOnEscape={false}
      closeOnBackdrop={false}
      closeDisabled={saving}
      onClose={onClose}
    >
      <div className="qm-dialog__body qm-scroll">
        <dl className="board-move__status">
          <dt className="qm-field__label">Current status</dt>
          <dd>
            <StatusMark category={ticket.status.category}>{ticket.status.name}</StatusMark>
          </dd>
        </dl>
        {moveState === 'loading' ? (
          <p className="board-move__loading" role="status">
            <Spinner />
            Loading available transitions...
          </p>
        ) : (
          metadata &&
          transitions.length === 0 && (
            <p className="muted">Jira did not return any available transitions for this task.</p>
          )
        )}
        {message && (
          <Banner tone={moveState === 'error' ? 'bad' : 'info'} boxed>
            {message}
          </Banner>
        )}
        {transitions.length > 1 && (
          <div role="radiogroup" aria-label="Available workflow transitions" className="board-move__choices">
            {transitions.map(({ id, name, to }) => (
              <label key={id} className="qm-menu-row">
                <input
                  type="radio"
                  name="transition"
                  className="qm-check"
                  checked={id === chosen?.id}
                  disabled={saving}
                  onChange={() => setChoice({ ticketId: ticket.id, transitionId: id })}
                />
                <span className="cut">{name}</span>
                {to.name !== name && (
                  <StatusMark category={to.category} className="push">
                    <strong>{to.name}</strong>
                  </StatusMark>
                )}
              </label>
            ))}
          </div>
        )}
        {chosen && (
          <Banner tone="info" boxed>
            Confirm move to <strong>{chosen.to.name}</strong>. QuartzMill will write this transition to Jira.
          </Banner>
        )}
      </div>
      <footer className="qm-dialog__foot">
        <Button disabled={saving} onClick={onClose}>
          Cancel
        </Button>
        <Button look="primary" busy={saving} disabled={!chosen} onClick={() => chosen && onMove(chosen.id)}>
          Move Task
        </Button>
      </footer>
    </Dialog>
  )
}

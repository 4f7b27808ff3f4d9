import { useEffect, useState } from 'react'
import type { JiraUpdateTicketInput, Ticket } from '../../../shared/jiraTickets'
import { failureText } from '../../foundation/failureText'
import {
  carryEdits,
  patchOf,
  startEdits,
  type TicketEdits,
  withEdits,
  withoutSentChoices,
} from './model/ticketEdits'

interface EditorState {
  /** The copy that the edits began from. */
  ticket: Ticket
  edits: TicketEdits
  editingDescription: boolean
  writeState: 'idle' | 'saving' | 'error'
  writeMessage?: string
}

const SAVED = 'Saved to Jira.'
const SAVED_SHOWN_MS = 4000

function startEditor(ticket: Ticket): EditorState {
  return { ticket, edits: startEdits(ticket), editingDescription: false, writeState: 'idle' }
}

/** The edits of one ticket. They start anew with another ticket, and outlive fresh copies of the same one. */
export function useTicketEditor(
  ticket: Ticket,
  onUpdateTicket: (input: JiraUpdateTicketInput) => Promise<unknown>,
) {
  const [held, setHeld] = useState(() => startEditor(ticket))
  let editor = held
  // A copy that comes during a save may hold what is being saved, so it waits for the end of that.
  if (held.ticket !== ticket && !(held.writeState === 'saving' && held.ticket.id === ticket.id)) {
    editor =
      held.ticket.id === ticket.id
        ? { ...held, ticket, edits: carryEdits(held.edits, held.ticket, ticket) }
        : startEditor(ticket)
    setHeld(editor)
  }

  const patch = patchOf(editor.edits, editor.ticket)
  const changeCount = Object.keys(patch).length

  /** A save may end when another ticket is shown: that one's edits are none of its business. */
  const change = (next: (now: EditorState) => Partial<EditorState>) =>
    setHeld(now => (now.ticket.id === ticket.id ? { ...now, ...next(now) } : now))

  useEffect(() => {
    if (editor.writeMessage !== SAVED) return
    const timer = setTimeout(() => setHeld(now => ({ ...now, writeMessage: undefined })), SAVED_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [editor.writeMessage])

  return {
    ...editor,
    changeCount,
    edit: (fields: Partial<TicketEdits>) => change(({ edits }) => ({ edits: { ...edits, ...fields } })),
    editDescription: () => change(() => ({ editingDescription: true })),
    discardChanges: () => change(now => startEditor(now.ticket)),

    async applyPatch() {
      if (changeCount === 0) return
      const sent = editor.edits
      change(() => ({ writeState: 'saving', writeMessage: undefined }))
      try {
        await onUpdateTicket({
          ticketId: ticket.id,
          patch,
          ...(patch.description !== undefined && { baseDescription: editor.ticket.description.body }),
        })
        change(now => ({
          ticket: withEdits(now.ticket, sent),
          edits: withoutSentChoices(now.edits, sent),
          editingDescription: now.editingDescription && now.edits.description !== sent.description,
          writeState: 'idle',
          writeMessage: SAVED,
        }))
      } catch (error) {
        const writeMessage = failureText(error, 'Unable to update Jira task.')
        change(() => ({ writeState: 'error', writeMessage }))
      }
    },
  }
}

export type TicketEditor = ReturnType<typeof useTicketEditor>

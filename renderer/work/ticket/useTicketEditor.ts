import { useEffect, useMemo } from 'react'
import { type JiraUpdateTicketInput, STATUS_REFUSED, type Ticket } from '../../../shared/jira/jiraTickets'
import { failureText } from '../../foundation/failureText'
import type { Unsaved } from '../../foundation/unsaved'
import { useDraft } from '../../foundation/useDraft'
import type { TicketPatch } from './model/buildTicketPatch'
import {
  carryEdits,
  patchOf,
  startEdits,
  type TicketEdits,
  withEdits,
  withoutSentChoices,
} from './model/ticketEdits'

interface EditorState {
  /** The copy of the ticket that the edits are compared with. */
  ticket: Ticket
  edits: TicketEdits
  editingDescription: boolean
  writeState: 'idle' | 'saving' | 'error'
  writeMessage?: string
}

const SAVED = 'Saved to Jira.'
const SAVED_SHOWN_MS = 4000
const BOTH_TEXTS =
  'Someone else changed the same text in Jira. Both versions stand there now: keep what you need.'

function startEditor(ticket: Ticket): EditorState {
  return { ticket, edits: startEdits(ticket), editingDescription: false, writeState: 'idle' }
}

function keepChanges({ ticket, edits, editingDescription }: EditorState): EditorState | undefined {
  if (Object.keys(patchOf(edits, ticket)).length === 0) return undefined
  return { ticket, edits, editingDescription, writeState: 'idle' }
}

/** What stays of an editor when somebody leaves its ticket: a description that was only opened is closed again. */
function leaveEditor(now?: EditorState): EditorState | undefined {
  return now && (now.writeState === 'saving' || keepChanges(now)) ? now : undefined
}

function describeChanges({ ticket, edits, writeState }: EditorState): Unsaved {
  const { id, key } = ticket
  return {
    name: `changes to ${key}`,
    text: typedTexts(patchOf(edits, ticket)).join('\n\n'),
    isSaving: writeState === 'saving',
    place: { ticket: { id, key } },
  }
}

function typedTexts({ title, description, labels }: TicketPatch): string[] {
  return [title, description, labels?.join(', ')].filter(text => text !== undefined)
}

/**
 * The edits of one ticket. They outlive fresh copies of it, and stand there again whenever it is opened, until they
 * are saved or discarded.
 */
export function useTicketEditor(
  ticket: Ticket,
  onUpdateTicket: (input: JiraUpdateTicketInput) => Promise<unknown>,
) {
  const [draft, changeDraft] = useDraft(`ticket ${ticket.id}`, keepChanges, describeChanges)
  const editor = useMemo(() => {
    if (!draft) return startEditor(ticket)
    // A copy that comes during a save may hold what is being saved, so it waits for the end of that.
    if (draft.ticket === ticket || draft.writeState === 'saving') return draft
    const { edits, isConflicting } = carryEdits(draft.edits, draft.ticket, ticket)
    const carried = { ...draft, ticket, edits }
    return isConflicting ? { ...carried, writeState: 'error' as const, writeMessage: BOTH_TEXTS } : carried
  }, [draft, ticket])

  const patch = patchOf(editor.edits, editor.ticket)
  const changeCount = Object.keys(patch).length
  const { writeMessage } = editor

  // Edits that were carried over to a fresh copy of the ticket are from now on the ones that are kept.
  useEffect(() => {
    if (draft && editor !== draft) changeDraft(now => (now === draft ? editor : now))
  }, [draft, editor, changeDraft])

  useEffect(() => () => changeDraft(leaveEditor), [changeDraft])

  useEffect(() => {
    if (writeMessage !== SAVED) return
    const forget = (now?: EditorState) => now && { ...now, writeMessage: undefined }
    const timer = setTimeout(() => changeDraft(forget), SAVED_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [writeMessage, changeDraft])

  return {
    ...editor,
    changeCount,
    /** Whether a text was changed, which is harder to do again than a choice. */
    hasText: typedTexts(patch).length > 0,
    edit: (fields: Partial<TicketEdits>) =>
      changeDraft(() => ({ ...editor, edits: { ...editor.edits, ...fields } })),
    editDescription: () => changeDraft(() => ({ ...editor, editingDescription: true })),
    discardChanges: () => changeDraft(() => undefined),

    async applyPatch() {
      if (changeCount === 0) return
      const { ticket: base, edits: sent } = editor
      /** What Jira has saved is no longer a change, also when another ticket is shown by then. */
      const settle = (now: EditorState = editor) => ({
        ticket: withEdits(now.ticket, sent),
        edits: withoutSentChoices(now.edits, sent),
        editingDescription: now.editingDescription && now.edits.description !== sent.description,
      })
      changeDraft(() => ({ ...editor, writeState: 'saving', writeMessage: undefined }))
      try {
        await onUpdateTicket({
          ticketId: ticket.id,
          patch,
          ...(patch.description !== undefined && { baseDescription: base.description.body }),
        })
        changeDraft(now => ({ ...settle(now), writeState: 'idle', writeMessage: SAVED }))
      } catch (error) {
        const writeMessage = failureText(error, 'Unable to update Jira task.')
        changeDraft((now = editor) => {
          // Where Jira has refused only the status, all else is saved, and the transition is still to be made.
          const { ticket, edits, editingDescription } = writeMessage.startsWith(STATUS_REFUSED)
            ? settle(now)
            : now
          return {
            ticket,
            edits: { ...edits, transitionId: now.edits.transitionId },
            editingDescription,
            writeState: 'error',
            writeMessage,
          }
        })
      }
    },
  }
}

export type TicketEditor = ReturnType<typeof useTicketEditor>

import type { Ticket } from '../../../../shared/jiraTickets'
import { buildTicketPatch, parseLabels, type TicketPatch } from './buildTicketPatch'

/** What stands in the editor's fields. An empty choice leaves its field as it is. */
export interface TicketEdits {
  title: string
  description: string
  labelsText: string
  priorityId: string
  assigneeId: string
  transitionId: string
}

export function startEdits(ticket: Ticket): TicketEdits {
  return {
    title: ticket.title,
    description: ticket.description.body,
    labelsText: ticket.labels.join(', '),
    priorityId: '',
    assigneeId: '',
    transitionId: '',
  }
}

export function patchOf(edits: TicketEdits, ticket: Ticket): TicketPatch {
  return buildTicketPatch(
    ticket,
    edits.title,
    edits.description,
    parseLabels(edits.labelsText),
    edits.priorityId,
    edits.assigneeId,
    edits.transitionId,
  )
}

/** For a fresh copy of the ticket: what the user has changed stays, the rest follows the copy. */
export function carryEdits(edits: TicketEdits, from: Ticket, to: Ticket): TicketEdits {
  const changed = patchOf(edits, from)
  const fresh = startEdits(to)
  return {
    title: changed.title === undefined ? fresh.title : edits.title,
    description: changed.description === undefined ? fresh.description : edits.description,
    labelsText: changed.labels === undefined ? fresh.labelsText : edits.labelsText,
    priorityId: edits.priorityId,
    assigneeId: edits.assigneeId,
    // A transition leads out of one status only.
    transitionId: from.status.id === to.status.id ? edits.transitionId : '',
  }
}

/** After a save: what was typed since then is still a change, what was sent is not, however Jira wrote it. */
export function settleEdits(edits: TicketEdits, sent: TicketEdits, ticket: Ticket): TicketEdits {
  const settled = startEdits(ticket)
  for (const field of Object.keys(settled) as (keyof TicketEdits)[])
    if (edits[field] !== sent[field]) settled[field] = edits[field]
  return settled
}

import type { Ticket } from '../../../../shared/jira/jiraTickets'
import { rebaseText } from '../../../../shared/text/rebaseText'
import { buildTicketPatch, parseLabels, type TicketPatch } from './buildTicketPatch'

/** What stands in the editor's fields. An empty choice leaves its field as it is. */
export interface TicketEdits {
  title: string
  description: string
  labelsText: string
  priorityId: string
  assigneeId: string
  transitionId: string
  /** The words for what was chosen, to show them also while Jira hasn't sent the options. */
  chosenNames: Partial<Record<TicketChoice, string>>
}

export type TicketChoice = 'priorityId' | 'assigneeId' | 'transitionId'

export function startEdits(ticket: Ticket): TicketEdits {
  return {
    title: ticket.title,
    description: ticket.description.body,
    labelsText: ticket.labels.join(', '),
    priorityId: '',
    assigneeId: '',
    transitionId: '',
    chosenNames: {},
  }
}

export function patchOf(edits: TicketEdits, ticket: Ticket): TicketPatch {
  return buildTicketPatch(ticket, {
    title: edits.title,
    description: edits.description,
    labels: parseLabels(edits.labelsText, ticket.labels),
    priorityId: edits.priorityId,
    assigneeId: edits.assigneeId,
    transitionId: edits.transitionId,
  })
}

/**
 * Carries edits over to a fresh copy of the ticket. What the user has changed stays, the rest follows the copy. In the
 * description that holds for each of its blocks; a block that was changed on both sides then stands there twice.
 */
export function carryEdits(
  edits: TicketEdits,
  from: Ticket,
  to: Ticket,
): { edits: TicketEdits; isConflicting: boolean } {
  const changed = patchOf(edits, from)
  const fresh = startEdits(to)
  const description = rebaseText(from.description.body, edits.description, to.description.body)
  const carried = {
    title: changed.title === undefined ? fresh.title : edits.title,
    description: description.text,
    labelsText: changed.labels === undefined ? fresh.labelsText : edits.labelsText,
    priorityId: edits.priorityId,
    assigneeId: edits.assigneeId,
    // A transition leads out of one status only.
    transitionId: from.status.id === to.status.id ? edits.transitionId : '',
    chosenNames: edits.chosenNames,
  }
  return { edits: carried, isConflicting: description.isConflicting }
}

/** The ticket as it was sent. What is typed from then on is compared with that, however Jira has written it down. */
export function withEdits(ticket: Ticket, { title, description, labelsText }: TicketEdits): Ticket {
  return {
    ...ticket,
    title: title.trim(),
    description: { format: 'markdown', body: description },
    labels: parseLabels(labelsText, ticket.labels),
  }
}

/** Takes back the choices that were sent; those made since then stay. */
export function withoutSentChoices(edits: TicketEdits, sent: TicketEdits): TicketEdits {
  const left = { ...edits }
  for (const choice of ['priorityId', 'assigneeId', 'transitionId'] as const)
    if (edits[choice] === sent[choice]) left[choice] = ''
  return left
}

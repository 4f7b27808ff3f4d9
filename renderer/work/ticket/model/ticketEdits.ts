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
  /** What was chosen reads like this also while Jira doesn't say what there is to choose. */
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
  return buildTicketPatch(
    ticket,
    edits.title,
    edits.description,
    parseLabels(edits.labelsText, ticket.labels),
    edits.priorityId,
    edits.assigneeId,
    edits.transitionId,
  )
}

/**
 * For a fresh copy of the ticket: what the user has changed stays, the rest follows the copy. In the description that
 * holds for each of its blocks; one that both have changed then stands there twice.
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

/** The ticket as it was sent: what is typed from then on is a change of that, however Jira writes it. */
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

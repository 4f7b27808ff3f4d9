import type { JiraUpdateTicketInput, Ticket } from '../../../../shared/jira/jiraTickets'
import { UNASSIGNED_ASSIGNEE_ID } from '../../../model/assignees'

export type TicketPatch = JiraUpdateTicketInput['patch']

/** Only what differs from the ticket. An empty choice is no change. */
export function buildTicketPatch(
  ticket: Ticket,
  title: string,
  description: string,
  labels: string[],
  priorityId: string,
  assigneeId: string,
  transitionId: string,
): TicketPatch {
  const patch: TicketPatch = {}
  if (title.trim() !== ticket.title.trim()) patch.title = title.trim()
  if (description !== ticket.description.body) patch.description = description
  // As the field shows them: Jira has labels with a comma, and titles that end with a blank.
  const shown = parseLabels(ticket.labels.join(', '), ticket.labels)
  if (labels.length !== shown.length || labels.some((label, index) => label !== shown[index]))
    patch.labels = labels
  if (priorityId) patch.priorityId = priorityId
  if (assigneeId) patch.assigneeId = assigneeId === UNASSIGNED_ASSIGNEE_ID ? null : assigneeId
  if (transitionId) patch.transitionId = transitionId
  return patch
}

/** Labels as they are typed, with a comma between them. Those that a ticket has already may hold commas themselves. */
export function parseLabels(text: string, own: readonly string[] = []): string[] {
  const parts = text.split(',')
  const countParts = (label: string) => label.split(',').length
  const longestFirst = own.toSorted((a, b) => countParts(b) - countParts(a))
  const labels = new Set<string>()
  for (let at = 0; at < parts.length; ) {
    const isNext = (label: string) => {
      const typed = parts.slice(at, at + countParts(label)).join(',')
      return typed.trim() === label
    }
    const label = longestFirst.find(isNext) ?? parts[at]!.trim()
    if (label) labels.add(label)
    at += countParts(label)
  }
  return [...labels]
}

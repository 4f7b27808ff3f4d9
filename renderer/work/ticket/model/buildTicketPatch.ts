import type { JiraUpdateTicketInput, Ticket } from '../../../../shared/jira/jiraTickets'
import { UNASSIGNED_ASSIGNEE_ID } from '../../../model/assignees'

export type TicketPatch = JiraUpdateTicketInput['patch']

interface EditedFields {
  title: string
  description: string
  labels: string[]
  /** Like the other two choices, it is empty while nothing was chosen. */
  priorityId: string
  assigneeId: string
  transitionId: string
}

/** Only what differs from the ticket. An empty choice is no change. */
export function buildTicketPatch(ticket: Ticket, edited: EditedFields): TicketPatch {
  const { title, description, labels, priorityId, assigneeId, transitionId } = edited
  const patch: TicketPatch = {}
  // Titles and labels are compared as their fields show them: Jira has titles that end with a blank, and labels that
  // hold a comma.
  if (title.trim() !== ticket.title.trim()) patch.title = title.trim()
  if (description !== ticket.description.body) patch.description = description
  const shownLabels = parseLabels(ticket.labels.join(', '), ticket.labels)
  if (labels.length !== shownLabels.length || labels.some((label, index) => label !== shownLabels[index]))
    patch.labels = labels
  if (priorityId) patch.priorityId = priorityId
  if (assigneeId) patch.assigneeId = assigneeId === UNASSIGNED_ASSIGNEE_ID ? null : assigneeId
  if (transitionId) patch.transitionId = transitionId
  return patch
}

/**
 * Reads labels that are typed with a comma between them. Those that the ticket has already may hold commas themselves,
 * and are found whole.
 */
export function parseLabels(text: string, ownLabels: readonly string[] = []): string[] {
  const parts = text.split(',')
  const countParts = (label: string) => label.split(',').length
  const longestFirst = ownLabels.toSorted((a, b) => countParts(b) - countParts(a))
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

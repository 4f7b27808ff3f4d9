import type { Person, Ticket } from '../../../shared/jira/jiraTickets'

/** Assignees and reporters of the space's tickets, or of all tickets if no space is given, sorted by name. */
export function listMemberCandidates(tickets: readonly Ticket[], jiraProjectId?: string): Person[] {
  const people = new Map<string, Person>()
  for (const { projectId, assignee, reporter } of tickets) {
    if (jiraProjectId && projectId !== jiraProjectId) continue
    for (const person of [assignee, reporter])
      if (person && !people.has(person.id)) people.set(person.id, person)
  }
  return [...people.values()].sort((a, b) => a.displayName.localeCompare(b.displayName))
}

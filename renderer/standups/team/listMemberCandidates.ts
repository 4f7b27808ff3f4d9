import type { Person, Ticket } from '../../../shared/jira/jiraTickets'

/** Everyone who works on the space's tickets or wrote one, by name. Without a space, on any ticket. */
export function listMemberCandidates(tickets: readonly Ticket[], jiraProjectId?: string): Person[] {
  const people = new Map<string, Person>()
  for (const { projectId, assignee, reporter } of tickets) {
    if (jiraProjectId && projectId !== jiraProjectId) continue
    for (const person of [assignee, reporter])
      if (person && !people.has(person.id)) people.set(person.id, person)
  }
  return [...people.values()].sort((a, b) => a.displayName.localeCompare(b.displayName))
}

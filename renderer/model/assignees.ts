import type { Person, Ticket } from '../../shared/jira/jiraTickets'
import type { TeamMember } from '../../shared/teams/teams'
import { buildMemberMatcher } from './teamMembers'

/** Stands for nobody in a choice of assignees. */
export const UNASSIGNED_ASSIGNEE_ID = '__unassigned__'

export type AssigneeEntry = Pick<Person, 'id' | 'displayName' | 'avatarUrl'>

const UNASSIGNED: AssigneeEntry = { id: UNASSIGNED_ASSIGNEE_ID, displayName: 'Unassigned' }

/** Everyone who has one of the tickets: the team in its own order, then the others by name, then nobody. */
export function listBoardAssignees(
  tickets: readonly Ticket[],
  teamMembers: readonly TeamMember[] = [],
): AssigneeEntry[] {
  const people = new Map<string, AssigneeEntry>()
  for (const { assignee } of tickets)
    people.set(assignee?.id ?? UNASSIGNED_ASSIGNEE_ID, assignee ?? UNASSIGNED)
  const someUnassigned = people.delete(UNASSIGNED_ASSIGNEE_ID)

  const findMember = buildMemberMatcher([...teamMembers])
  const placed = [...people.values()].map(person => ({
    person,
    place: findMember(person)?.sortOrder ?? Number.POSITIVE_INFINITY,
  }))
  placed.sort((a, b) =>
    a.place === b.place ? a.person.displayName.localeCompare(b.person.displayName) : a.place - b.place,
  )
  return [...placed.map(({ person }) => person), ...(someUnassigned ? [UNASSIGNED] : [])]
}

/** Leaves the tickets of the chosen people. When nobody is chosen, all tickets stay. */
export function filterTicketsByAssignees(tickets: Ticket[], assigneeIds: ReadonlySet<string>): Ticket[] {
  if (assigneeIds.size === 0) return tickets
  return tickets.filter(({ assignee }) => assigneeIds.has(assignee?.id ?? UNASSIGNED_ASSIGNEE_ID))
}

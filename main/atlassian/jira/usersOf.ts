import type { Comment, Person, Ticket } from '../../../shared/jira/jiraTickets'
import type { JiraHistory } from './histories'
import { mapUser } from './mapUser'

/**
 * The functions of this file find the people whom records name. They are stored before the records, whose rows point to
 * them.
 */

export function usersFromTickets(tickets: readonly Ticket[]): Person[] {
  return distinct(tickets.flatMap(({ assignee, reporter }) => [assignee, reporter]))
}

export function usersFromComments(comments: readonly Comment[]): Person[] {
  return distinct(comments.map(({ author }) => author))
}

export function usersFromChangelogHistories(
  connectionId: string,
  histories: readonly JiraHistory[],
): Person[] {
  return distinct(
    histories.map(({ author }) => (author?.accountId ? mapUser(connectionId, author) : undefined)),
  )
}

function distinct(users: readonly (Person | undefined)[]): Person[] {
  const known = users.filter(user => user !== undefined)
  return [...new Map(known.map(user => [user.id, user])).values()]
}

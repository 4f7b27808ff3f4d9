import type { ConnectionSummary } from '../../../shared/connections'
import type { Person, Ticket, TicketEditMetadata } from '../../../shared/jiraTickets'
import type { AccessSource } from '../../http/accessSource'
import { jiraRequest } from './jiraRequest'
import { mapIssueStatus } from './mapIssue'
import { mapUser } from './mapUser'
import type { JiraStatus, JiraUser } from './replies'

const MAX_ASSIGNABLE_USERS = 50

interface EditReply {
  fields?: Record<string, { allowedValues?: { id?: string; name?: string }[] }>
}

/** What may be changed on a ticket now, and to what. */
export async function getJiraEditMetadata(
  connection: ConnectionSummary,
  access: AccessSource,
  ticket: Ticket,
): Promise<TicketEditMetadata> {
  const path = `/rest/api/3/issue/${encodeURIComponent(ticket.key)}/editmeta`
  const [{ fields = {} }, assigneeOptions, transitionOptions] = await Promise.all([
    jiraRequest<EditReply>(connection, access, path),
    listJiraAssignableUsers(connection, access, ticket),
    listJiraTransitions(connection, access, ticket),
  ])
  return {
    ticketId: ticket.id,
    editableFields: {
      title: 'summary' in fields,
      description: 'description' in fields,
      labels: 'labels' in fields,
      priority: 'priority' in fields,
      assignee: 'assignee' in fields,
    },
    priorityOptions: (fields.priority?.allowedValues ?? []).flatMap(({ id, name }) =>
      id && name ? { id, name } : [],
    ),
    assigneeOptions,
    transitionOptions,
  }
}

/**
 * The first 50, by their bare account ids. Jira looks for them among as many people as it is asked for, 1000 at the
 * most, and then leaves out those who can't be assigned.
 */
export async function listJiraAssignableUsers(
  connection: ConnectionSummary,
  access: AccessSource,
  ticket: Pick<Ticket, 'key'>,
): Promise<Person[]> {
  const query = `issueKey=${encodeURIComponent(ticket.key)}&maxResults=1000`
  const path = `/rest/api/3/user/assignable/search?${query}`
  const users = await jiraRequest<JiraUser[]>(connection, access, path)
  return users
    .slice(0, MAX_ASSIGNABLE_USERS)
    .map(user => ({ ...mapUser(connection.id, user), id: user.accountId }))
}

interface JiraTransition {
  id: string
  name: string
  to?: JiraStatus
}

export async function listJiraTransitions(
  connection: ConnectionSummary,
  access: AccessSource,
  ticket: Pick<Ticket, 'key' | 'projectId'>,
): Promise<TicketEditMetadata['transitionOptions']> {
  const path = `/rest/api/3/issue/${encodeURIComponent(ticket.key)}/transitions`
  const { transitions = [] } = await jiraRequest<{ transitions?: JiraTransition[] }>(connection, access, path)
  return transitions.map(({ id, name, to }) => ({
    id,
    name,
    to: mapIssueStatus(connection.id, ticket.projectId, { id, name, ...to }),
  }))
}

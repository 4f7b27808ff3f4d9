/*
 * Gathers what can be changed on a ticket at this moment and the values that may be chosen. The
 * edit metadata of the issue tells both which fields are open and which priorities they take,
 * while people and transitions each need a request of their own. Nothing is kept here between
 * calls.
 */
import type { Person, Ticket, TicketEditMetadata } from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { findUserFromDb } from '../../store/jira/jiraUsers'
import { jiraRequest } from './jiraRequest'
import { mapIssueStatus } from './mapIssue'
import { mapUser } from './mapUser'
import { arePrioritiesTranslated, normalizePriority } from './priorities'
import { userId } from './recordIds'
import type { JiraPriority, JiraStatus, JiraUser } from './replies'

const MAX_ASSIGNABLE_USERS = 50

type EditableFields = Record<string, { allowedValues?: JiraPriority[] }>

/** Asks what may be changed on a ticket now, and to what. */
export async function getJiraEditMetadata(site: Site, ticket: Ticket): Promise<TicketEditMetadata> {
  // None of the three needs another's answer, so they run side by side. If one fails, the whole
  // call fails, and no half-filled metadata is returned.
  const [fields, assigneeOptions, transitionOptions] = await Promise.all([
    readEditableFields(site, ticket),
    listJiraAssignableUsers(site, ticket),
    listJiraTransitions(site, ticket),
  ])
  // A field counts as editable when its key is in Jira's reply, whatever its value.
  return {
    ticketId: ticket.id,
    editableFields: {
      title: 'summary' in fields,
      description: 'description' in fields,
      labels: 'labels' in fields,
      priority: 'priority' in fields,
      assignee: 'assignee' in fields,
    },
    priorityOptions: await priorityOptions(site, fields),
    assigneeOptions,
    transitionOptions,
  }
}

export async function listJiraPriorities(
  site: Site,
  ticket: Pick<Ticket, 'key'>,
): Promise<TicketEditMetadata['priorityOptions']> {
  return priorityOptions(site, await readEditableFields(site, ticket))
}

async function readEditableFields(site: Site, { key }: Pick<Ticket, 'key'>): Promise<EditableFields> {
  const path = `/rest/api/3/issue/${encodeURIComponent(key)}/editmeta`
  // For a reply without `fields`, the empty object lets the `in` checks give false and leaves the
  // priorities empty.
  const { fields = {} } = await jiraRequest<{ fields?: EditableFields }>(site, path)
  return fields
}

async function priorityOptions(
  site: Site,
  { priority }: EditableFields,
): Promise<TicketEditMetadata['priorityOptions']> {
  const priorities = priority?.allowedValues ?? []
  const isTranslated = await arePrioritiesTranslated(site, priorities)
  return priorities.flatMap(({ id, name }) =>
    id && name ? { id, name, priority: normalizePriority({ id, name }, isTranslated) } : [],
  )
}

/**
 * Lists 50 people to whom the ticket can be assigned, under Jira's own account ids. Those whom the mirror knows come
 * first, since a company may let everyone be assigned. Jira takes as many people as it is asked for, 1000 at the most,
 * and then leaves out those to whom it can't be assigned.
 */
export async function listJiraAssignableUsers(site: Site, ticket: Pick<Ticket, 'key'>): Promise<Person[]> {
  const query = `issueKey=${encodeURIComponent(ticket.key)}&maxResults=1000`
  const path = `/rest/api/3/user/assignable/search?${query}`
  const users = await jiraRequest<JiraUser[]>(site, path)
  const isKnown = ({ accountId }: JiraUser) => !!findUserFromDb(userId(site.connection.id, accountId))
  // A known person stands in this list twice as the same object, and the Set keeps the first
  // place: of A, B and C with C known, C, A, B, C becomes C, A, B. The cut comes after this, so
  // that a known person beyond the 50th still gets in.
  return [...new Set([...users.filter(isKnown), ...users])]
    .slice(0, MAX_ASSIGNABLE_USERS)
    .map(user => ({ ...mapUser(site.connection.id, user), id: user.accountId }))
}

interface JiraTransition {
  id: string
  name: string
  to?: JiraStatus
}

export async function listJiraTransitions(
  site: Site,
  ticket: Pick<Ticket, 'key' | 'projectId'>,
): Promise<TicketEditMetadata['transitionOptions']> {
  const path = `/rest/api/3/issue/${encodeURIComponent(ticket.key)}/transitions`
  const { transitions = [] } = await jiraRequest<{ transitions?: JiraTransition[] }>(site, path)
  // The spread comes last, so the target status's own id and name win over the transition's.
  // Transition 31 "Done" without `to` gives a status with id 31 and that name. The option's own
  // `id` is the transition's in either case.
  return transitions.map(({ id, name, to }) => ({
    id,
    name,
    to: mapIssueStatus(site.connection.id, ticket.projectId, { id, name, ...to }),
  }))
}

import { holdsAField } from '../../../shared/holdsAField'
import {
  type JiraUpdateTicketInput,
  type Person,
  STATUS_REFUSED,
  type Status,
  type Ticket,
  type TicketEditMetadata,
  type TicketPriority,
} from '../../../shared/jira/jiraTickets'
import type { Site } from '../../http/accessSource'
import { serviceTime } from '../../http/serviceTime'
import { logMain, summarizeError } from '../../log'
import { inTransaction } from '../../store/database'
import { getTicketFromDb } from '../../store/jira/tickets'
import {
  getJiraEditMetadata,
  listJiraAssignableUsers,
  listJiraPriorities,
  listJiraTransitions,
} from '../jira/editMetadata'
import { externalIdOf, userId } from '../jira/recordIds'
import { transitionJiraTicket, updateJiraTicket } from '../jira/ticketWrites'
import { readNewerTicket } from './readNewerTicket'
import { storeFreshTickets } from './storeFreshTickets'
import { requireCachedJiraTicketRead, requireCachedJiraTicketWrite } from './ticketAccess'

type Patch = JiraUpdateTicketInput['patch']

/** Asks Jira what may be changed on a ticket now, and to what. */
export async function getCachedJiraEditMetadata(ticketId: string): Promise<TicketEditMetadata> {
  const message = 'Connect Jira before loading edit metadata.'
  const { site, ticket } = await requireCachedJiraTicketRead(ticketId, message)
  return getJiraEditMetadata(site, ticket)
}

/** Changes the ticket in Jira, then here. */
export async function updateCachedJiraTicket({
  ticketId,
  patch,
  baseDescription,
}: JiraUpdateTicketInput): Promise<Ticket> {
  const { site, ticket } = await requireCachedJiraTicketWrite(ticketId, 'Connect Jira before updating tasks.')
  const { transitionId, ...fields } = patch
  const named = await nameChoices(site, ticket, patch)
  const description = holdsAField(fields)
    ? await updateJiraTicket(site, ticket, fields, baseDescription ?? ticket.description.body)
    : undefined
  let refusal: unknown
  try {
    if (transitionId !== undefined)
      await transitionJiraTicket(site, ticket, transitionId, named.status && externalIdOf(named.status.id))
  } catch (error) {
    if (!holdsAField(fields)) throw error
    // The other fields have been changed, and are stored before the user is told of the refusal.
    refusal = error
    delete named.status
  }
  const changedAt = serviceTime(site)
  const inJira = await readNewerTicket(site, ticket)
  // Read only now, since another change may have been stored while Jira answered.
  const current = getTicketFromDb(ticket.id)
  const wasChangedAgain = current !== undefined && current.updatedAt > changedAt
  const isJiraNewest = inJira && !wasChangedAgain
  const changed = isJiraNewest
    ? { ...inJira, priority: named.priority ?? inJira.priority, updatedAt: changedAt }
    : applyChange(site, current ?? ticket, { ...patch, description }, named)
  // The ticket may have gone with its connection. It was changed in Jira all the same, but isn't stored again.
  const saved = current ? storeChange(site, changed) : changed
  if (refusal) throw new Error(`${STATUS_REFUSED}${refusal instanceof Error ? refusal.message : refusal}`)
  return saved
}

/**
 * Stores a ticket that was changed in Jira. If that fails, as on a full disk, the change has been made all the same,
 * and the next sync brings it.
 */
function storeChange({ connection: { id } }: Site, ticket: Ticket): Ticket {
  try {
    inTransaction(() => storeFreshTickets(id, [ticket]))
    return getTicketFromDb(ticket.id) ?? ticket
  } catch (error) {
    logMain('warn', 'jira', `${ticket.key} was changed, but not stored`, { error: summarizeError(error) })
    return ticket
  }
}

/** What the ids in a patch stand for. */
interface NamedChoices {
  priority?: TicketPriority
  assignee?: Person
  status?: Status
}

/** Asks Jira what the ids in a patch stand for, and for nothing else: its list of people can be long. */
async function nameChoices(site: Site, ticket: Ticket, patch: Patch): Promise<NamedChoices> {
  const { priorityId, assigneeId, transitionId } = patch
  const [priorities, people, transitions] = await Promise.all([
    priorityId === undefined ? [] : listJiraPriorities(site, ticket),
    assigneeId ? listJiraAssignableUsers(site, ticket) : [],
    transitionId === undefined ? [] : listJiraTransitions(site, ticket),
  ])
  const chosen = priorities.find(({ id }) => id === priorityId)
  return {
    priority: priorityId === undefined ? undefined : (chosen?.priority ?? ticket.priority),
    assignee: people.find(({ id }) => id === assigneeId),
    status: transitions.find(({ id }) => id === transitionId)?.to,
  }
}

/** The ticket as it is after a change, for when Jira can't be asked how it is now. */
function applyChange(
  site: Site,
  ticket: Ticket,
  { title, description, labels, assigneeId }: Patch,
  { priority, assignee, status }: NamedChoices,
): Ticket {
  const chosen = assignee && { ...assignee, id: userId(site.connection.id, assignee.id) }
  return {
    ...ticket,
    title: title ?? ticket.title,
    description: description === undefined ? ticket.description : { format: 'markdown', body: description },
    labels: labels ?? ticket.labels,
    priority: priority ?? ticket.priority,
    status: status ?? ticket.status,
    assignee: assigneeId === null ? undefined : (chosen ?? ticket.assignee),
    updatedAt: serviceTime(site),
  }
}

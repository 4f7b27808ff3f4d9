import type { AgentScope } from '../../../shared/assistant/assistant'
import type { Project, Sprint } from '../../../shared/jira/jiraProjects'
import type { Ticket } from '../../../shared/jira/jiraTickets'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'
import { listProjectsFromDb } from '../../store/jira/jiraProjects'
import { listSprintsFromDb } from '../../store/jira/sprints'
import { countTicketsForScope, findTicketInScope } from '../../store/jira/ticketQueries'
import type { TicketScope } from '../../store/jira/ticketScope'

/** What a turn is about. Its tools see the same tickets as its prompt. */
export interface AgentContext {
  scope: AgentScope
  scopeLabel: string
  project?: Project
  sprint?: Sprint
  focusTicket?: Ticket
  ticketScope: JiraScope
  ticketCount: number
}

/** A scope that names its connection: without one, the store would search those of other workspaces, too. */
export type JiraScope = TicketScope & { connectionId: string }

/** No row of the store belongs to a connection with this id. */
const NO_CONNECTION = 'none'

export function jiraScope(): JiraScope {
  return { connectionId: findConnectionForActiveWorkspace('jira')?.id ?? NO_CONNECTION }
}

/** Looks up what the scope names. What isn't stored is left out. */
export function resolveAgentContext(scope: AgentScope): AgentContext {
  const { type, projectId, sprintId, ticketId } = scope
  const jira = jiraScope()
  const { connectionId } = jira
  const project = projectId ? listProjectsFromDb(connectionId).find(({ id }) => id === projectId) : undefined
  const sprint = sprintId ? listSprintsFromDb(connectionId).find(({ id }) => id === sprintId) : undefined
  const focusTicket = type === 'ticket' && ticketId ? findTicketInScope(jira, ticketId) : undefined
  const ticketScope: JiraScope = {
    connectionId,
    ...(type !== 'ticket' && projectId && { projectId }),
    ...(type === 'sprint' && sprintId && { sprintId }),
    ...(type === 'backlog' && { backlogOnly: true }),
  }
  const ticketCount = countTicketsForScope(ticketScope)
  const scopeLabel = focusTicket
    ? `Ticket · ${focusTicket.key}`
    : buildScopeLabel(scope, { project, sprint, ticketCount })
  return { scope, scopeLabel, project, sprint, focusTicket, ticketScope, ticketCount }
}

function buildScopeLabel(
  { type }: AgentScope,
  { project, sprint, ticketCount }: Pick<AgentContext, 'project' | 'sprint' | 'ticketCount'>,
): string {
  if (type === 'ticket') return 'Ticket'
  const place = project?.key ?? 'all spaces'
  if (type === 'sprint' && !sprint) return `Sprint · ${place}`
  const tickets = `${place} (${ticketCount} tickets)`
  if (type === 'sprint') return `Sprint · ${sprint!.name} · ${tickets}`
  return type === 'backlog' ? `Backlog · ${tickets}` : `Space · ${tickets}`
}

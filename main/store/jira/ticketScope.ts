/** Which tickets are looked at. A member that is absent does not narrow the scope. */
export interface TicketScope {
  connectionId?: string
  projectId?: string
  sprintId?: string
  /** Tickets without a sprint, or whose sprint is not stored. */
  backlogOnly?: boolean
}

/**
 * The conditions on live tickets, with the scope's members as named values. Only those that narrow are written out,
 * so that an index can serve them.
 */
export function ticketScopeSql({ connectionId, projectId, sprintId, backlogOnly }: TicketScope): string {
  const conditions = ['tickets.deleted_at IS NULL']
  if (connectionId !== undefined) conditions.push('tickets.connection_id = @connectionId')
  if (projectId !== undefined) conditions.push('tickets.project_id = @projectId')
  if (sprintId !== undefined) conditions.push('tickets.sprint_id = @sprintId')
  if (backlogOnly) conditions.push('NOT EXISTS (SELECT 1 FROM sprints WHERE sprints.id = tickets.sprint_id)')
  return conditions.join(' AND ')
}

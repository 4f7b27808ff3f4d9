import { statement } from '../database'
import { IS_COMPLETION } from './completions'

interface ProjectCount {
  projectId: string
  count: number
}

const COMPLETIONS = `
  SELECT tickets.project_id AS projectId, count(*) AS count
  FROM ticket_status_events AS event CROSS JOIN tickets ON tickets.id = event.ticket_id
  WHERE event.connection_id = ? AND event.created_at >= ? AND event.created_at < ? AND ${IS_COMPLETION}
  GROUP BY tickets.project_id`

/** By project: how often tickets were finished from `since` until before `until`. One finished twice counts twice. */
export function countCompletions(connectionId: string, since: string, until: string): Map<string, number> {
  return byProject(statement<ProjectCount>(COMPLETIONS).all(connectionId, since, until))
}

const STUCK = `
  SELECT project_id AS projectId, count(*) AS count FROM tickets
  WHERE connection_id = @connectionId AND deleted_at IS NULL
        AND status_id NOT IN (SELECT id FROM statuses WHERE category = 'done')
        AND coalesce((SELECT max(created_at) FROM ticket_status_events WHERE ticket_id = tickets.id),
                     CASE WHEN status_id IN (SELECT id FROM statuses WHERE category <> 'todo')
                          THEN updated_at END) < @before
  GROUP BY project_id`

/** By project: the open tickets whose last move was before that time, without those that were never begun. */
export function countStuckTickets(connectionId: string, before: string): Map<string, number> {
  return byProject(statement<ProjectCount>(STUCK).all({ connectionId, before }))
}

function byProject(rows: readonly ProjectCount[]): Map<string, number> {
  return new Map(rows.map(({ projectId, count }) => [projectId, count]))
}

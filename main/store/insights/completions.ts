/** A condition on status events. A move from one done status to another finishes nothing again. */
export const IS_COMPLETION = `
  to_status_category = 'done' AND coalesce(from_status_id, '') NOT IN (SELECT id FROM statuses WHERE category = 'done')`

/** A column for tickets: when each was last finished or, where no move tells, when it was last changed. */
export const FINISHED_AT = `
  coalesce((SELECT max(created_at) FROM ticket_status_events WHERE ticket_id = tickets.id AND ${IS_COMPLETION}),
           updated_at)`

/** For status events: from one done status to another nothing is finished again. */
export const IS_COMPLETION = `
  to_status_category = 'done' AND coalesce(from_status_id, '') NOT IN (SELECT id FROM statuses WHERE category = 'done')`

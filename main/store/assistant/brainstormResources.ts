/*
 * Attaches resources to brainstorm sessions, at most one row for each session, type and resource
 * id. Adding also touches the session, so it moves up in the list; removing leaves the session's
 * time as it is.
 */
import { randomUUID } from 'node:crypto'
import type { BrainstormResource, BrainstormResourceAddInput } from '../../../shared/assistant/brainstorm'
import { statement } from '../database'
import { touchBrainstormSession } from './brainstormSessions'

const COLUMNS =
  'id, session_id AS sessionId, resource_type AS resourceType, resource_id AS resourceId, label, added_at AS addedAt'

/** The session's resources in the order in which they were attached. */
export function listBrainstormResources(sessionId: string): BrainstormResource[] {
  return statement<BrainstormResource>(
    `SELECT ${COLUMNS} FROM brainstorm_resources WHERE session_id = ? ORDER BY added_at, rowid`,
  ).all(sessionId)
}

/**
 * On a conflict the row keeps its id and added_at, and so its place in the list; the new id is
 * then dropped. RETURNING gives the row as it now stands in either case.
 */
const ADD_RESOURCE = `
  INSERT INTO brainstorm_resources (id, session_id, resource_type, resource_id, label, added_at)
  VALUES (@id, @sessionId, @resourceType, @resourceId, @label, @now)
  ON CONFLICT (session_id, resource_type, resource_id) DO UPDATE SET label = excluded.label
  RETURNING ${COLUMNS}`

/** A resource that is attached already only gets the new label. */
export function addBrainstormResource(input: BrainstormResourceAddInput): BrainstormResource {
  const now = new Date().toISOString()
  const resource = statement<BrainstormResource>(ADD_RESOURCE).get({ ...input, id: randomUUID(), now })
  // The session gets the same time as a newly attached resource, and is touched even if only the
  // label was set.
  touchBrainstormSession(input.sessionId, now)
  return resource!
}

export function removeBrainstormResource(id: string): void {
  statement('DELETE FROM brainstorm_resources WHERE id = ?').run(id)
}

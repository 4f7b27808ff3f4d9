/*
 * Stores brainstorm sessions, which are marked when deleted and then left out of every read. Both
 * exported updates run through one function, which checks that the session is live and belongs to
 * the active workspace, writes the columns and reads the session back. Messages and resources call
 * the touch function, so that the list shows recent work first.
 */
import { randomUUID } from 'node:crypto'
import type {
  BrainstormSession,
  BrainstormSessionCreateInput,
  BrainstormSessionPatch,
} from '../../../shared/assistant/brainstorm'
import { statement } from '../database'
import { updateColumns } from '../updateColumns'
import { withoutNulls } from '../withoutNulls'
import { getActiveWorkspaceId } from '../workspaces/activeWorkspace'

/**
 * It ends within a WHERE clause, so whoever uses it adds further conditions with AND.
 */
const LIVE_SESSIONS = `
  SELECT id, quartzmill_workspace_id AS quartzmillWorkspaceId, title, status, model_id AS modelId,
         context_markdown AS contextMarkdown, created_at AS createdAt, updated_at AS updatedAt
  FROM brainstorm_sessions WHERE deleted_at IS NULL`

/** Most recently updated first; archived ones are included. */
export function listBrainstormSessions(workspaceId: string): BrainstormSession[] {
  return statement<BrainstormSession>(
    `${LIVE_SESSIONS} AND quartzmill_workspace_id = ? ORDER BY updated_at DESC`,
  )
    .all(workspaceId)
    .map(withoutNulls)
}

/** Another workspace's session would be answered with this one's services, and its drafts created there. */
export function requireBrainstormSession(id: string): BrainstormSession {
  // An id that is unknown or deleted and one of another workspace fail the same comparison and
  // give the same error.
  const session = findSession(id)
  if (session?.quartzmillWorkspaceId !== getActiveWorkspaceId())
    throw new Error('Brainstorm session not found.')
  return session
}

/**
 * It does not look at the workspace, so that a session just created can be read back even if its
 * workspace is not the active one.
 */
function findSession(id: string): BrainstormSession | undefined {
  const row = statement<BrainstormSession>(`${LIVE_SESSIONS} AND id = ?`).get(id)
  return row && withoutNulls(row)
}

const INSERT_SESSION = `
  INSERT INTO brainstorm_sessions (id, quartzmill_workspace_id, title, status, model_id, context_markdown,
                                   created_at, updated_at)
  VALUES (@id, @workspaceId, @title, @status, @modelId, @contextMarkdown, @now, @now)`

export function createBrainstormSession(
  workspaceId: string,
  { title, status, modelId = null }: BrainstormSessionCreateInput,
): BrainstormSession {
  const id = randomUUID()
  const now = new Date().toISOString()
  // For the title 'Ferries' the notes begin with the heading '# Ferries', then an empty line and
  // the time of creation, which is the same as in both time columns.
  const contextMarkdown = `# ${title}\n\nCreated ${now}. No notes yet.`
  statement(INSERT_SESSION).run({ id, workspaceId, title, status, modelId, contextMarkdown, now })
  return findSession(id)!
}

export function updateBrainstormSession(id: string, patch: BrainstormSessionPatch): BrainstormSession {
  return update(id, patch)
}

/** The notes that the session's turns begin with. */
export function updateBrainstormSessionContext(id: string, contextMarkdown: string): BrainstormSession {
  return update(id, { contextMarkdown })
}

/**
 * The fields that an update may carry, with their columns. The notes are among them because
 * updateBrainstormSessionContext takes the same path.
 */
const COLUMNS = { title: 'title', status: 'status', modelId: 'model_id', contextMarkdown: 'context_markdown' }

function update(id: string, patch: BrainstormSessionPatch & { contextMarkdown?: string }): BrainstormSession {
  // The check has to come before the write, or another workspace's session would be changed before
  // the error. The second call reads the row again, for the values as stored.
  requireBrainstormSession(id)
  updateColumns<Partial<Record<keyof typeof COLUMNS, unknown>>>('brainstorm_sessions', COLUMNS, id, patch)
  return requireBrainstormSession(id)
}

/** Called when something is added to a session, which then stands first in the list. */
export function touchBrainstormSession(id: string, updatedAt: string): void {
  // The caller passes the time, so that the session and what was added to it carry the same one. A
  // deleted session is left alone.
  statement('UPDATE brainstorm_sessions SET updated_at = ? WHERE id = ? AND deleted_at IS NULL').run(
    updatedAt,
    id,
  )
}

/** Marks the session as deleted. It stays in its table, and so does what belongs to it. */
export function deleteBrainstormSession(id: string): void {
  // The condition on deleted_at keeps the first time of deletion if this is called again.
  statement(`
    UPDATE brainstorm_sessions SET deleted_at = @now, updated_at = @now
    WHERE id = @id AND deleted_at IS NULL`).run({ id, now: new Date().toISOString() })
}

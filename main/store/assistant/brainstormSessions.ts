import type { BrainstormSession } from '../../../shared/brainstorm'
import { statement } from '../database'
import { withoutNulls } from '../withoutNulls'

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

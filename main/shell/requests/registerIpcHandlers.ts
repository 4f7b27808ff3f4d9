/*
 * Joins the handler groups into one table and registers a listener for every request in the shared
 * contract. A message on a request's channel goes to answerRequest together with the request, its
 * handler and the calling window. The same function also wires up the HTTP layer: where it gets
 * leases from, and who hears of changed access.
 */
import { handle } from '../../../platform'
import { requests } from '../../../shared/contract'
import type { Request } from '../../../shared/request'
import { leaseForConnection } from '../../cloud/leases/leaseForConnection'
import { registerLeaseAccess } from '../../http/leaseAccess'
import { onAccessChange } from '../../http/refusedAccess'
import { getConnectionFromDb } from '../../store/connections/connections'
import { broadcastSyncStatus } from '../sync/broadcastSyncStatus'
import { answerRequest } from './answerRequest'
import type { Handlers } from './handler'
import { analyticsHandlers } from './handlers/analytics'
import { agentHandlers } from './handlers/assistant'
import { brainstormHandlers } from './handlers/brainstorm'
import { cloudHandlers } from './handlers/cloud'
import { confluenceHandlers } from './handlers/confluence'
import { connectionHandlers } from './handlers/connections'
import { gitlabHandlers } from './handlers/gitlab'
import { insightHandlers } from './handlers/insights'
import { jiraHandlers } from './handlers/jira'
import { mediaHandlers } from './handlers/media'
import { openrouterHandlers } from './handlers/openrouter'
import { proposalHandlers } from './handlers/proposals'
import { semanticHandlers } from './handlers/semantic'
import { speechHandlers } from './handlers/speech'
import { standupRunHandlers } from './handlers/standupRuns'
import { syncHandlers } from './handlers/sync'
import { teamHandlers } from './handlers/teams'
import { transcriptionHandlers } from './handlers/transcription'
import { workspaceHandlers } from './handlers/workspaces'

/**
 * Keys must be unique across the groups. If two groups shared one, the later spread would silently
 * replace the earlier handler.
 */
const handlers: Handlers<typeof requests> = {
  ...workspaceHandlers,
  ...connectionHandlers,
  ...syncHandlers,
  ...jiraHandlers,
  ...confluenceHandlers,
  ...teamHandlers,
  ...standupRunHandlers,
  ...cloudHandlers,
  ...gitlabHandlers,
  ...speechHandlers,
  ...transcriptionHandlers,
  ...mediaHandlers,
  ...analyticsHandlers,
  ...insightHandlers,
  ...agentHandlers,
  ...openrouterHandlers,
  ...semanticHandlers,
  ...proposalHandlers,
  ...brainstormHandlers,
}

/** To be called before a window opens, since its page asks at once. */
export function registerIpcHandlers(): void {
  // Hands the function over instead of having the HTTP layer import it.
  registerLeaseAccess(leaseForConnection)
  // Only the connection's id is reported, so its workspace is looked up to tell whose status has
  // to be broadcast.
  onAccessChange(connectionId => {
    const connection = getConnectionFromDb(connectionId)
    // The connection may have been removed by now, and then there is no workspace to broadcast
    // for.
    if (connection) broadcastSyncStatus(connection.quartzmillWorkspaceId)
  })
  // Goes by the contract and not by the handlers, so a request gets its channel from its
  // definition and a handler without a request would never be registered.
  for (const [key, request] of Object.entries<Request>(requests)) {
    // Object.entries types its keys as plain strings. The cast holds because the keys come from
    // requests itself.
    const handler = handlers[key as keyof typeof requests]
    handle(request.channel, (sent, caller) => answerRequest(request, handler, sent, caller))
  }
}

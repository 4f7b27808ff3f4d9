/*
 * Answers the single connections request by passing it straight to `listConnections`.
 */
import type { connectionRequests } from '../../../shared/connections'
import { listConnections } from '../connectionList'
import type { Handlers } from '../handler'

export const connectionHandlers: Handlers<typeof connectionRequests> = { connectionsList: listConnections }

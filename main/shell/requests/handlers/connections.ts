/*
 * Answers the single connections request by handing it straight to listConnections, without
 * reshaping input or result.
 */
import type { connectionRequests } from '../../../../shared/connections/connections'
import { listConnections } from '../../connections/connectionList'
import type { Handlers } from '../handler'

export const connectionHandlers: Handlers<typeof connectionRequests> = { connectionsList: listConnections }

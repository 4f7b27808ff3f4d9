/*
 * Connects and disconnects OpenRouter and lists its models. Connecting tests the key before it
 * replaces the stored connection, and listing depends on the key that connecting left behind.
 */
import type { openrouterRequests } from '../../../shared/openrouter'
import {
  createOpenRouterConnection,
  testOpenRouterConnection,
} from '../../assistant/gateway/connectOpenRouter'
import { requireGatewayKey } from '../../assistant/gateway/gatewayKey'
import { listOpenRouterModels } from '../../assistant/gateway/models'
import { disconnectProvider, replaceConnection } from '../connectProvider'
import type { Handlers } from '../handler'

export const openrouterHandlers: Handlers<typeof openrouterRequests> = {
  openrouterConnect: async ({ apiKey }) => {
    const connection = createOpenRouterConnection(await testOpenRouterConnection({ apiKey }))
    return replaceConnection(connection, 'apiKey', apiKey)
  },
  openrouterDisconnect: () => disconnectProvider('openrouter'),
  // Without a key, `requireGatewayKey` throws this sentence before the models are asked for.
  openrouterListModels: () =>
    listOpenRouterModels(requireGatewayKey('Connect OpenRouter before listing models.')),
}

/*
 * Connects and disconnects OpenRouter and lists its models. Connecting tests the key, replaces the
 * connection and then starts the embedding drain, in that order.
 */
import type { openrouterRequests } from '../../../../shared/assistant/openrouter'
import { scheduleEmbeddingDrain } from '../../../assistant/semantic/scheduleEmbeddingDrain'
import { createOpenRouterConnection, testOpenRouterConnection } from '../../../gateway/connectOpenRouter'
import { requireGatewayKey } from '../../../gateway/gatewayKey'
import { listOpenRouterModels } from '../../../gateway/models'
import { disconnectProvider, replaceConnection } from '../../connections/connectProvider'
import type { Handlers } from '../handler'

export const openrouterHandlers: Handlers<typeof openrouterRequests> = {
  openrouterConnect: async ({ apiKey }) => {
    const connection = createOpenRouterConnection(await testOpenRouterConnection({ apiKey }))
    // Awaited before the drain is scheduled, so that the drain starts with the new key in place
    // and not at all if the replacement fails.
    const connected = await replaceConnection(connection, { apiKey })
    // What was synced before has waited for a gateway.
    scheduleEmbeddingDrain()
    return connected
  },
  openrouterDisconnect: () => disconnectProvider('openrouter'),
  // The key is awaited first, so no models are asked for if that rejects.
  openrouterListModels: async () =>
    listOpenRouterModels(await requireGatewayKey('Connect OpenRouter before listing models.')),
}

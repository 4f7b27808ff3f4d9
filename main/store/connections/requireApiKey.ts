import { findProvider } from '../../../shared/connections/providers'
import { awaitSecret } from './connectionSecrets'
import { findConnectionForActiveWorkspace } from './connections'

/**
 * The active workspace's key for a service. Fails with what the user has to do: `connectedMessage` while the workspace
 * has no such service, `missingMessage` when its key can't be read.
 */
export async function requireApiKey(
  providerId: string,
  connectedMessage: string,
  missingMessage = `${findProvider(providerId)?.name} credentials are missing. Reconnect and try again.`,
): Promise<string> {
  const connection = findConnectionForActiveWorkspace(providerId)
  if (connection?.status !== 'connected') throw new Error(connectedMessage)
  const apiKey = await awaitSecret(connection.id, 'apiKey')
  if (apiKey) return apiKey
  throw new Error(missingMessage)
}

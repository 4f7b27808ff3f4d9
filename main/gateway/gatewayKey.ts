import { awaitSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { requireApiKey } from '../store/connections/requireApiKey'

/** The active workspace's key, if it has one: for what also works without a gateway. */
export async function findGatewayKey(): Promise<string | undefined> {
  const connection = findConnectionForActiveWorkspace('openrouter')
  return connection?.status === 'connected' ? awaitSecret(connection.id, 'apiKey') : undefined
}

/** Fails with what the user has to do: `connectedMessage` while the workspace has no gateway. */
export function requireGatewayKey(connectedMessage: string): Promise<string> {
  return requireApiKey('openrouter', connectedMessage)
}

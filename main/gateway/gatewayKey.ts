import { readSecret } from '../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../store/connections/connections'
import { requireApiKey } from '../store/connections/requireApiKey'

/** The active workspace's key, if it has one: for what also works without a gateway. */
export function findGatewayKey(): string | undefined {
  const connection = findConnectionForActiveWorkspace('openrouter')
  return connection?.status === 'connected' ? readSecret(connection.id, 'apiKey') : undefined
}

/** Fails with what the user has to do: `connectedMessage` while the workspace has no gateway. */
export function requireGatewayKey(connectedMessage: string): string {
  return requireApiKey('openrouter', connectedMessage)
}

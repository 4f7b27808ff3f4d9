import { readSecret } from '../../store/connections/connectionSecrets'
import { findConnectionForActiveWorkspace } from '../../store/connections/connections'

/** The active workspace's key, for what works without a gateway too. */
export function findGatewayKey(): string | undefined {
  const connection = findConnectionForActiveWorkspace('openrouter')
  return connection?.status === 'connected' ? readSecret(connection.id, 'apiKey') : undefined
}

/** Fails with what the user has to do: `connectedMessage` while the workspace has no gateway. */
export function requireGatewayKey(connectedMessage: string): string {
  const connection = findConnectionForActiveWorkspace('openrouter')
  if (connection?.status !== 'connected') throw new Error(connectedMessage)
  const apiKey = readSecret(connection.id, 'apiKey')
  if (!apiKey) throw new Error('OpenRouter credentials are missing. Reconnect and try again.')
  return apiKey
}

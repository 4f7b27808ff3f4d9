/*
 * Checks an OpenRouter key by asking the gateway with it, and builds the summary of a new
 * connection under a fresh random id. The check stores nothing: it gives back a label, which the
 * summary takes as its display name.
 */
import { randomUUID } from 'node:crypto'
import type { ConnectionSummary } from '../../shared/connections/connections'
import { listOpenRouterModels } from './models'
import { openRouterRequest } from './openRouterRequest'

/** Anybody may list the models, so that only the key's own page tells whether it is good. */
export async function testOpenRouterConnection({
  apiKey,
}: {
  apiKey: string
}): Promise<{ accountLabel: string }> {
  // The answer itself is not needed: a refused key makes this call throw.
  await openRouterRequest('/key', apiKey)
  const models = await listOpenRouterModels(apiKey)
  if (!models.length) throw new Error('OpenRouter returned no models for this key.')
  return { accountLabel: 'OpenRouter' }
}

export function createOpenRouterConnection({ accountLabel }: { accountLabel: string }): ConnectionSummary {
  return {
    id: randomUUID(),
    quartzmillWorkspaceId: '',
    providerId: 'openrouter',
    displayName: accountLabel,
    status: 'connected',
    lastSyncedAt: new Date().toISOString(),
  }
}

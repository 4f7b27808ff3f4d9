import type { ManagedServiceCapabilities } from '../../shared/cloud/cloudAccount'
import type { ConnectionSummary } from '../../shared/connections/connections'
import { type TranscriptionProviderId, transcriptionProviderIds } from '../../shared/standups/transcription'

type Connection = Pick<ConnectionSummary, 'providerId' | 'status'>

/** Whether a speech service is connected with a key of the user's own, or provided by QuartzMill Cloud. */
export function isUsable(
  id: string,
  connections: readonly Connection[],
  managed: ManagedServiceCapabilities | undefined,
): boolean {
  return (
    connections.some(({ providerId, status }) => providerId === id && status === 'connected') ||
    isManaged(id, managed)
  )
}

/** Whether QuartzMill Cloud provides the speech service. */
export function isManaged(id: string, managed: ManagedServiceCapabilities | undefined): boolean {
  return managed?.capabilities.some(({ providerId, available }) => providerId === id && available) ?? false
}

export function usableTranscriptionProviders(
  connections: readonly Connection[],
  managed: ManagedServiceCapabilities | undefined,
): TranscriptionProviderId[] {
  return transcriptionProviderIds.filter(id => isUsable(id, connections, managed))
}

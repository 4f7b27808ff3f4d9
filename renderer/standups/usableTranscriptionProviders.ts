import type { ManagedServiceCapabilities } from '../../shared/cloud/cloudAccount'
import type { ConnectionSummary } from '../../shared/connections/connections'
import { type TranscriptionProviderId, transcriptionProviderIds } from '../../shared/standups/transcription'

type Connection = Pick<ConnectionSummary, 'providerId' | 'status'>

/** Connected here, or provided by the cloud. */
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

export function isManaged(id: string, managed: ManagedServiceCapabilities | undefined): boolean {
  return managed?.capabilities.some(({ providerId, available }) => providerId === id && available) ?? false
}

export function usableTranscriptionProviders(
  connections: readonly Connection[],
  managed: ManagedServiceCapabilities | undefined,
): TranscriptionProviderId[] {
  return transcriptionProviderIds.filter(id => isUsable(id, connections, managed))
}

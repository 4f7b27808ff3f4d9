import { randomUUID } from 'node:crypto'
import type { ConnectionSummary } from '../../shared/connections/connections'

export interface SpeechAccount {
  accountLabel: string
  userId?: string
}

/** The connection of a key that has passed its test. Saving it fills in the active workspace. */
export function speechConnection(
  providerId: 'elevenlabs' | 'deepgram' | 'assemblyai',
  { accountLabel, userId }: SpeechAccount,
): ConnectionSummary {
  return {
    id: randomUUID(),
    quartzmillWorkspaceId: '',
    providerId,
    displayName: accountLabel,
    ...(userId && { atlassianSiteId: userId }),
    status: 'connected',
    lastSyncedAt: new Date().toISOString(),
  }
}

import { randomUUID } from 'node:crypto'
import type { ConnectionSummary } from '../../shared/connections/connections'

export interface SpeechAccount {
  accountLabel: string
  userId?: string
}

/** For a key that passed its test. The active workspace comes in when it is saved. */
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

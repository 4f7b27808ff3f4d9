import type { SyncProviderId } from '../sync/sync'

interface Provider {
  id: string
  name: string
  /**
   * How people connect it: by an access token or API key of their own, or only through QuartzMill Cloud. Absent for a
   * service that comes along with another one, or that can't be connected yet.
   */
  connectedBy?: 'token' | 'key' | 'cloud'
  /** The name under which its credentials are stored. */
  secretName?: 'apiToken' | 'personalAccessToken' | 'apiKey'
  /** What is synced through its connection. */
  syncs?: Exclude<SyncProviderId, 'all'>[]
  /** A workspace without it still has to be set up. */
  isRequired?: boolean
}

/** Every service that the application knows, in the order in which they are listed. */
export const providers: readonly Provider[] = [
  {
    id: 'jira',
    name: 'Jira',
    connectedBy: 'token',
    secretName: 'apiToken',
    syncs: ['jira', 'confluence'],
    isRequired: true,
  },
  { id: 'confluence', name: 'Confluence' },
  {
    id: 'gitlab',
    name: 'GitLab',
    connectedBy: 'token',
    secretName: 'personalAccessToken',
    syncs: ['gitlab'],
    isRequired: true,
  },
  { id: 'anthropic', name: 'Anthropic' },
  { id: 'openrouter', name: 'OpenRouter', connectedBy: 'key', secretName: 'apiKey', isRequired: true },
  { id: 'elevenlabs', name: 'ElevenLabs', connectedBy: 'cloud', secretName: 'apiKey' },
  { id: 'deepgram', name: 'Deepgram', connectedBy: 'cloud', secretName: 'apiKey' },
  { id: 'assemblyai', name: 'AssemblyAI', connectedBy: 'cloud', secretName: 'apiKey' },
]

export function isSynced(providerId: string): boolean {
  return providers.some(({ syncs }) => syncs?.some(synced => synced === providerId))
}

/** A workspace that was imported from another version may hold a service that this one doesn't know. */
export function findProvider(providerId: string): Provider | undefined {
  return providers.find(({ id }) => id === providerId)
}

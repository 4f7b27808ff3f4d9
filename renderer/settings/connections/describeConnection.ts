import type { ManagedServiceCapabilities } from '../../../shared/cloudAccount'
import type { ConnectionSummary } from '../../../shared/connections'
import { offeredServices } from '../../model/offeredServices'

export type ManagedCapability = ManagedServiceCapabilities['capabilities'][number]

type ExperienceState = 'not_connected' | 'healthy' | 'needs_attention' | 'legacy_local'

const connectionExperienceLabels: Record<ExperienceState, string> = {
  not_connected: 'Not connected',
  healthy: 'Healthy',
  needs_attention: 'Needs attention',
  legacy_local: 'Legacy local',
}

const tones: Record<ExperienceState, string> = {
  not_connected: 'none',
  healthy: 'ok',
  needs_attention: 'bad',
  legacy_local: 'warn',
}

const PROVIDER_LABELS: Record<string, string> = {
  jira: 'Jira',
  gitlab: 'GitLab',
  openrouter: 'OpenRouter',
  elevenlabs: 'ElevenLabs',
  confluence: 'Confluence',
  anthropic: 'Anthropic',
  deepgram: 'Deepgram',
  assemblyai: 'AssemblyAI',
}

/** What can be connected, or looked after in the cloud. The others come along with one of these. */
const MANAGED_PROVIDERS = ['jira', 'gitlab', 'openrouter', 'elevenlabs', 'deepgram', 'assemblyai']

/** Served through the cloud alone. */
export const QUARTZMILL_PROVIDED_PROVIDERS = ['elevenlabs', 'deepgram', 'assemblyai']

/** Connected by a token of the user's own, until the cloud can do it. */
const TOKEN_PROVIDERS = ['jira', 'gitlab']

export function providerLabel({ providerId, displayName }: ConnectionSummary): string {
  return PROVIDER_LABELS[providerId] ?? displayName
}

function desktopConnectionExperienceState(connection: ConnectionSummary): ExperienceState {
  const connected = connection.status === 'connected'
  if (connection.authMode === 'cloud') return connected ? 'healthy' : 'needs_attention'
  if (!connected) return 'not_connected'
  const replaceable = offeredServices.has('cloud') && TOKEN_PROVIDERS.includes(connection.providerId)
  return replaceable ? 'legacy_local' : 'healthy'
}

/** What a connection's row says and offers. */
export function describeConnection(connection: ConnectionSummary, capability?: ManagedCapability) {
  const provided = QUARTZMILL_PROVIDED_PROVIDERS.includes(connection.providerId)
  const cloudManaged = connection.authMode === 'cloud' || provided
  const connected = connection.status === 'connected' || capability?.available === true
  const state = desktopConnectionExperienceState(connection)

  function status(): { text: string; tone: string } {
    if (capability?.available) return { text: 'Provided by QuartzMill Cloud', tone: 'ok' }
    if (provided) {
      const text = capability
        ? `QuartzMill Cloud · ${capability.reason || 'Unavailable'}`
        : 'Checking QuartzMill Cloud…'
      return { text, tone: 'none' }
    }
    const label = connectionExperienceLabels[state]
    return {
      text: cloudManaged && state === 'healthy' ? `Cloud managed · ${label}` : label,
      tone: tones[state],
    }
  }

  function action(): 'manage' | 'disconnect' | 'connect' | undefined {
    if (!MANAGED_PROVIDERS.includes(connection.providerId)) return undefined
    if (cloudManaged) return 'manage'
    return connected ? 'disconnect' : 'connect'
  }

  return { connected, status: status(), action: action() }
}

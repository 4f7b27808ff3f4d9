import type { ManagedServiceCapabilities } from '../../../shared/cloud/cloudAccount'
import { findProvider } from '../../../shared/connections/providers'
import type { ShownConnection } from '../../model/ShownConnection'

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
  healthy: 'none',
  needs_attention: 'bad',
  legacy_local: 'warn',
}

export function providerLabel({ providerId, displayName }: ShownConnection): string {
  return findProvider(providerId)?.name ?? displayName
}

/** Whether the service can only be used through QuartzMill Cloud. */
export function isProvidedByCloud({ providerId }: ShownConnection): boolean {
  return findProvider(providerId)?.connectedBy === 'cloud'
}

function desktopConnectionExperienceState(
  connection: ShownConnection,
  signedInToCloud: boolean,
): ExperienceState {
  const connected = connection.status === 'connected'
  if (connection.accessLost) return 'needs_attention'
  if (connection.authMode === 'cloud')
    return connected && signedInToCloud && !connection.syncFails ? 'healthy' : 'needs_attention'
  if (!connected) return 'not_connected'
  if (connection.syncFails) return 'needs_attention'
  // Somebody who is signed in could read through the cloud, without a token on this computer.
  const replaceable = signedInToCloud && findProvider(connection.providerId)?.connectedBy === 'token'
  return replaceable ? 'legacy_local' : 'healthy'
}

/** Tells, before a connection is removed, what is lost with it. */
export function describeLoss({ providerId }: ShownConnection): string {
  if (providerId !== 'gitlab') return 'The saved API key or token will be removed. You can reconnect later.'
  return 'This removes the saved token, the choice of repositories, the links between commits and tickets that were made by hand, and the clones on this machine. "New token" keeps all of it.'
}

/** What a connection's row says and offers. */
export function describeConnection(
  connection: ShownConnection,
  signedInToCloud: boolean,
  capability?: ManagedCapability,
) {
  const provided = isProvidedByCloud(connection)
  const cloudManaged = connection.authMode === 'cloud' || provided
  const connected = connection.status === 'connected' || capability?.available === true
  const state = desktopConnectionExperienceState(connection, signedInToCloud)

  function status(): { text: string; tone: string } {
    if (capability?.available) return { text: 'Provided by QuartzMill Cloud', tone: 'none' }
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

  function action(): 'sign-in' | 'manage' | 'disconnect' | 'connect' | undefined {
    // A service that can't be connected by itself, such as Confluence, offers nothing.
    if (!findProvider(connection.providerId)?.connectedBy) return undefined
    if (cloudManaged) return signedInToCloud ? 'manage' : 'sign-in'
    return connected ? 'disconnect' : 'connect'
  }

  /** What can be renewed without disconnecting: the user's own token or key, which may run out. */
  const renewable = action() === 'disconnect' ? findProvider(connection.providerId)?.connectedBy : undefined

  /** Through the cloud Jira can only be read. Connecting again leads back to a token, or to another site. */
  const reconnectable =
    connection.authMode === 'cloud' && findProvider(connection.providerId)?.connectedBy === 'token'

  return { connected, status: status(), action: action(), renewable, reconnectable }
}

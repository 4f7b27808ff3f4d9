/*
 * Shows a workspace's connections as a table, followed by a note on where credentials are kept,
 * the sync intervals and, if the caller can render them, the speech trials. The connections are
 * first filtered and put in the order of `providers`; the rows, the question to the cloud and the
 * note work from that list, while the sync block receives the props as they came. The cloud's
 * reply is held here, so that the rows and the speech trials share it.
 */
import './connections.css'
import type { ReactNode } from 'react'
import type { ManagedServiceCapabilities } from '../../../shared/cloud/cloudAccount'
import { providers } from '../../../shared/connections/providers'
import { useNewestReply } from '../../foundation/useNewestReply'
import { isOffered } from '../../model/isOffered'
import type { ShownConnection } from '../../model/ShownConnection'
import type { AutoSyncIntervals } from '../AutoSyncIntervals'
import { AutoSyncBlock } from './AutoSyncBlock'
import { isProvidedByCloud } from './describeConnection'
import { SettingsConnectionRow } from './SettingsConnectionRow'
import { useHighlightedRow } from './useHighlightedRow'

export interface SettingsConnectionsPanelProps extends AutoSyncIntervals {
  workspaceId: string
  connections: readonly ShownConnection[]
  signedInToCloud: boolean
  /** The provider for whose sake the settings were opened. */
  focusProviderId?: string
  /** Leads to the cloud account, which some connections need. */
  onSignIn: () => void
  onConnectJira: () => void
  onConnectGitLab: () => void
  onConnectOpenRouter: () => void
  /**
   * Unlike the callbacks for connecting, those for disconnecting return a promise, which lets the
   * row show that the removal is running or has failed.
   */
  onDisconnectJira: () => Promise<void>
  onDisconnectGitLab: () => Promise<void>
  onDisconnectOpenRouter: () => Promise<void>
  /** Where speech services can be tried, given what the cloud provides. */
  renderSpeechTrials?: (managed?: ManagedServiceCapabilities) => ReactNode
}

export function SettingsConnectionsPanel(props: SettingsConnectionsPanelProps) {
  const { workspaceId, connections, signedInToCloud, focusProviderId } = props
  // The hook looks through all connections, but `row` is attached only to a listed one. If the
  // provider in focus isn't listed, the ref stays null and the hook has nothing to scroll to or
  // focus.
  const { row, highlighted } = useHighlightedRow(focusProviderId, connections)
  // The connection that was made last comes first in `connections`. In the table each provider keeps its place.
  const listed = providers.flatMap(({ id }) =>
    isOffered(id, signedInToCloud) ? connections.filter(({ providerId }) => providerId === id) : [],
  )
  // This goes by the provider, not by the connection's `authMode`: a Jira connection through the
  // cloud doesn't cause a request, but a listed service that only the cloud provides does.
  const askCloud = listed.some(isProvidedByCloud)
  // As long as `managed` is undefined, rows get no capability, and `describeConnection` words that
  // as still checking for services that only the cloud provides.
  const managed = useNewestReply(askCloud ? workspaceId : undefined, () =>
    window.quartzMill.getManagedServiceCapabilities(),
  )
  // Each row spreads in the pair found under its provider's id. For a provider without an entry
  // the lookup gives undefined, and spreading that adds no props, so its row has nothing to call.
  const actions: Record<string, { onConnect: () => void; onDisconnect: () => Promise<void> }> = {
    jira: { onConnect: props.onConnectJira, onDisconnect: props.onDisconnectJira },
    gitlab: { onConnect: props.onConnectGitLab, onDisconnect: props.onDisconnectGitLab },
    openrouter: { onConnect: props.onConnectOpenRouter, onDisconnect: props.onDisconnectOpenRouter },
  }
  // The note appears only if some listed connection is connected and still has access. An empty
  // list, or one whose only connection has lost access, goes without it.
  return (
    <>
      <table className="qm-table connections">
        <thead>
          <tr>
            <th scope="col">Service</th>
            <th scope="col">Account</th>
            <th scope="col">Status</th>
            <th scope="col" className="number">
              Action
            </th>
          </tr>
        </thead>
        <tbody>
          {listed.map(connection => (
            <SettingsConnectionRow
              key={connection.providerId}
              ref={connection.providerId === focusProviderId ? row : undefined}
              connection={connection}
              signedInToCloud={signedInToCloud}
              capability={managed?.capabilities.find(
                ({ providerId }) => providerId === connection.providerId,
              )}
              highlighted={highlighted && connection.providerId === focusProviderId}
              onSignIn={props.onSignIn}
              {...actions[connection.providerId]}
            />
          ))}
        </tbody>
      </table>
      {listed.some(({ status, accessLost }) => status === 'connected' && !accessLost) && (
        <p className="settings-note">{describeKeeping(listed, signedInToCloud)}</p>
      )}
      <AutoSyncBlock {...props} />
      {props.renderSpeechTrials?.(managed)}
    </>
  )
}

/** Tells where the tokens and keys are kept. */
function describeKeeping(connections: readonly ShownConnection[], signedInToCloud: boolean): string {
  // This is checked before the sign-in, so a single connection kept for the session is enough to
  // show the warning, even to somebody who is signed in.
  if (connections.some(({ isForSession }) => isForSession))
    return "This computer's key store is missing or locked, so new tokens are forgotten when QuartzMill closes."
  return signedInToCloud
    ? 'Cloud-managed provider credentials stay in QuartzMill Cloud. Any legacy local keys are encrypted in the main process and never returned to the renderer.'
    : 'Tokens are stored encrypted on this computer.'
}

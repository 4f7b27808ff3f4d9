/*
 * Draws the table row of one connection, with the buttons that its state allows, and a second row
 * beneath it when disconnecting has failed. `describeConnection` decides what is said and offered,
 * and the markup only follows its answer. Connecting, renewing and signing in are left to the
 * parent's callbacks, while disconnecting is confirmed and run here. Its progress and its failure
 * come from `useAttempt`.
 */
import { Circle, CircleCheck } from 'lucide-react'
import type { Ref } from 'react'
import { Banner } from '../../foundation/components/Banner'
import { Button } from '../../foundation/components/Button'
import { useConfirm } from '../../foundation/components/useConfirm'
import { useAttempt } from '../../foundation/useAttempt'
import type { ShownConnection } from '../../model/ShownConnection'
import { describeConnection, describeLoss, type ManagedCapability, providerLabel } from './describeConnection'

interface SettingsConnectionRowProps {
  connection: ShownConnection
  signedInToCloud: boolean
  capability?: ManagedCapability
  highlighted: boolean
  onSignIn: () => void
  /**
   * This and `onDisconnect` are optional because the panel has such callbacks for some providers
   * only.
   */
  onConnect?: () => void
  onDisconnect?: () => Promise<void>
  ref?: Ref<HTMLTableRowElement>
}

export function SettingsConnectionRow({
  connection,
  signedInToCloud,
  capability,
  highlighted,
  onSignIn,
  onConnect,
  onDisconnect,
  ref,
}: SettingsConnectionRowProps) {
  const { running, failure, attempt } = useAttempt()
  const { confirm, confirmation } = useConfirm()
  const { displayName, accountEmail } = connection
  // The site is shown beneath the name and also fills the cell's tooltip. Without one, the tooltip
  // falls back to the account's email.
  const site = siteOf(connection)
  // More than one button can result, which is why each has a condition of its own below. While
  // signed in, a Jira connection through the cloud gets "Connect" and "Manage in cloud"; one with
  // a local token gets "New token" and "Disconnect".
  const { connected, status, action, renewable, reconnectable } = describeConnection(
    connection,
    signedInToCloud,
    capability,
  )
  const service = providerLabel(connection)
  // The look, the verb and the click handler of the last button all depend on `connected`, so they
  // have to change together. Otherwise a button that says "Connect" could disconnect.
  const look = connected ? undefined : 'primary'
  const verb = connected ? 'Disconnect' : 'Connect'

  async function disconnect() {
    const sure = await confirm(
      `Disconnect ${service} from this workspace?`,
      describeLoss(connection),
      'Disconnect',
    )
    // A refusal ends here, without a call to the parent. The sentence passed along is what the
    // extra row shows if the removal fails.
    if (sure) await attempt(() => onDisconnect?.(), `Unable to disconnect ${service}.`)
  }

  return (
    <>
      <tr ref={ref} className={highlighted ? 'connection connection--highlighted' : 'connection'}>
        <th scope="row">
          <span className="connection__service">
            {connected ? <CircleCheck /> : <Circle />}
            {service}
          </span>
        </th>
        <td data-tooltip={site ?? accountEmail}>
          <p className={displayName === service ? 'muted cut' : 'cut'}>{displayName}</p>
          {site && <p className="muted small cut">{site}</p>}
        </td>
        <td>
          <span className="qm-pill" data-tone={status.tone}>
            {status.text}
          </span>
        </td>
        <td className="number">
          {action === 'sign-in' && (
            <Button small look="primary" aria-label={`Sign in for ${service}`} onClick={onSignIn}>
              Sign in
            </Button>
          )}
          {reconnectable && (
            <Button small look="ghost" aria-label={`Connect ${service}`} onClick={onConnect}>
              Connect
            </Button>
          )}
          {action === 'manage' && (
            <Button
              small
              look={look}
              onClick={() => window.quartzMill.openCloudConnections().catch(() => {})}
            >
              Manage in cloud
            </Button>
          )}
          {renewable && (
            <Button
              small
              look={connection.accessLost ? 'primary' : 'ghost'}
              disabled={running}
              aria-label={`New ${renewable} for ${service}`}
              onClick={onConnect}
            >
              New {renewable}
            </Button>
          )}
          {(action === 'disconnect' || action === 'connect') && (
            <Button
              small
              look={look}
              busy={running}
              aria-label={`${verb} ${service}`}
              onClick={connected ? disconnect : onConnect}
            >
              {verb}
            </Button>
          )}
          {!action && <span className="muted">—</span>}
          {confirmation}
        </td>
      </tr>
      {failure && (
        <tr>
          <td colSpan={4}>
            <Banner tone="bad" boxed>
              {failure}
            </Banner>
          </td>
        </tr>
      )}
    </>
  )
}

/** Where the service is: its host, or else the id of its Atlassian site, unless that is a number and tells nothing. */
function siteOf({ atlassianSiteId, baseUrl }: ShownConnection): string | undefined {
  // `new URL` throws on text that it can't parse, so `canParse` is asked first, and a malformed
  // address falls through to the site's id. The host leaves out the scheme and the path but keeps
  // a port that isn't the scheme's default.
  if (baseUrl && URL.canParse(baseUrl)) return new URL(baseUrl).host
  // '12345' gives undefined, as does a missing id, while 'team-12345' is returned as it is.
  return atlassianSiteId && !/^\d+$/.test(atlassianSiteId) ? atlassianSiteId : undefined
}

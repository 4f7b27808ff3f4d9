/*
 * Draws the buttons that fit the state of the account, and moves the keyboard along when they
 * change. The status picks one of three sets: signed in, waiting for the browser, and a lone
 * sign-in button for every other status, failures included. Signing in, cancelling and signing out
 * go to the caller, which is expected to hand back a new status; only opening the cloud's
 * connections is done here, and its failure appears beneath the row.
 */
import { ExternalLink } from 'lucide-react'
import { useEffect, useRef } from 'react'
import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import { Banner } from '../foundation/components/Banner'
import { Button } from '../foundation/components/Button'
import { isFocusLost } from '../foundation/layers/isFocusLost'
import { useAttempt } from '../foundation/useAttempt'

interface AccountActionsProps {
  status: CloudAuthState['status']
  onSignIn: () => void
  onCancel: () => void
  onSignOut: () => void
}

export function AccountActions({ status, onSignIn, onCancel, onSignOut }: AccountActionsProps) {
  const { failure, attempt } = useAttempt()
  const row = useRef<HTMLDivElement>(null)
  const openConnections = () =>
    attempt(() => window.quartzMill.openCloudConnections(), 'Unable to open QuartzMill Cloud.')

  // The button that was pressed gives way to others: the keyboard goes on with them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each status has its own buttons
  useEffect(() => {
    // Focus that rests elsewhere is left alone. The selector passes over buttons that can't be
    // pressed: after "Sign in", the first button is the busy "Waiting for browser approval", so
    // the focus lands on "Cancel".
    if (isFocusLost())
      row.current?.querySelector<HTMLElement>('button:not(:disabled, [aria-disabled="true"])')?.focus()
  }, [status])

  return (
    <>
      <div ref={row} className="settings-actions">
        {status === 'signed_in' ? (
          <>
            <Button key="manage" icon={ExternalLink} onClick={openConnections}>
              Manage cloud connections
            </Button>
            <Button key="out" onClick={onSignOut}>
              Sign out on this desktop
            </Button>
          </>
        ) : status === 'requesting' || status === 'awaiting_browser' ? (
          <>
            <Button key="waiting" busy>
              Waiting for browser approval
            </Button>
            <Button key="cancel" look="ghost" onClick={onCancel}>
              Cancel
            </Button>
          </>
        ) : (
          <Button key="in" look="primary" icon={ExternalLink} onClick={onSignIn}>
            Sign in through QuartzMill Cloud
          </Button>
        )}
      </div>
      {failure && (
        <Banner tone="bad" boxed>
          {failure}
        </Banner>
      )}
    </>
  )
}

/*
 * Shows the account on its settings tab, from the state that the caller passes in. Mounting the
 * panel calls `onOpen`, and until an account arrives there is only a line that says it is being
 * checked. After that the status decides between an invitation and the identity of the user, while
 * the buttons and the notes on failures are left to `AccountActions` and `AccountNotes`. The
 * children appear only for somebody who is signed in.
 */
import './account.css'
import { ShieldCheck } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import { CLOUD_ADDRESS } from '../../shared/cloud/cloudAddress'
import { Avatar } from '../foundation/components/Avatar'
import { Heading } from '../foundation/components/Heading'
import { Spinner } from '../foundation/components/Spinner'
import { useSteadyCallback } from '../foundation/useSteadyCallback'
import { AccountActions } from './AccountActions'
import { AccountNotes } from './AccountNotes'

export interface SettingsAccountPanelProps {
  /** Absent until the back end has told it. */
  account?: CloudAuthState
  onOpen: () => void
  onSignIn: () => void
  onCancel: () => void
  onSignOut: () => void
  /** What somebody who is signed in also finds here. */
  children?: ReactNode
}

/** The desktop's account with QuartzMill Cloud. */
export function SettingsAccountPanel({ account, onOpen, children, ...actions }: SettingsAccountPanelProps) {
  const open = useSteadyCallback(onOpen)
  // `void` drops what `onOpen` returns. An async one returns a promise, which React would take for
  // the effect's cleanup and try to call when the tab is left.
  useEffect(() => void open(), [open])
  // False also while the account is absent, so the children wait for it too.
  const signedIn = account?.status === 'signed_in'
  return (
    <div className="account" aria-live="polite">
      {account ? (
        <section className="settings-block">
          <div className={signedIn ? 'account__own' : 'account__invitation'}>
            {signedIn ? <Identity account={account} /> : <Invitation />}
            <AccountActions status={account.status} {...actions} />
          </div>
          <AccountNotes account={account} />
        </section>
      ) : (
        <p className="settings-note">
          <Spinner /> Checking QuartzMill Cloud…
        </p>
      )}
      {signedIn && children}
      {account && (
        <p className="account__security">
          <ShieldCheck />
          You can review and revoke approved desktops from QuartzMill Cloud. Revocation ends every cloud
          session for that desktop.
        </p>
      )}
    </div>
  )
}

/**
 * Stands in for the identity in every status but "signed_in", so also when a session has expired
 * or the cloud is offline. `CLOUD_ADDRESS` has to be an absolute address, or `new URL` throws
 * while drawing.
 */
function Invitation() {
  return (
    <Heading
      level={4}
      title="Connect this desktop"
      note={`Sign in through ${new URL(CLOUD_ADDRESS).host}. QuartzMill stores only its encrypted account session on this computer; provider refresh credentials stay in cloud.`}
    />
  )
}

/** Who is signed in, on which computer, and whether that outlives the application. */
function Identity({ account: { user, device, storageMode } }: { account: CloudAuthState }) {
  const name = user?.name ?? user?.email ?? 'QuartzMill account'
  // The address is listed only when a name stands above it; otherwise it is the heading itself and
  // would appear twice. A user with only an address and no device label gets that address as
  // heading and "This desktop" beneath.
  const details = [user?.name && user.email, device?.label ?? 'This desktop'].filter(Boolean)
  return (
    <div className="account__identity">
      <Avatar large name={name} />
      <div>
        <h4 className="cut">{name}</h4>
        <p className="cut">{details.join(' · ')}</p>
        <p>Session storage: {storageMode === 'persistent' ? 'OS protected' : 'This session only'}</p>
      </div>
    </div>
  )
}

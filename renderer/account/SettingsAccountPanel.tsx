import './account.css'
import { type ReactNode, useEffect } from 'react'
import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import { CLOUD_ADDRESS } from '../../shared/cloud/cloudAddress'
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
  useEffect(() => void open(), [open])
  return (
    <div className="account" aria-live="polite">
      {account ? <Account account={account} {...actions} /> : <Checking />}
      {account?.status === 'signed_in' && children}
      {account && (
        <section className="settings-block">
          <Heading
            level={4}
            label="Security"
            title="Browser-approved device"
            note="You can review and revoke approved desktops from QuartzMill Cloud. Revocation ends every cloud session for that desktop."
          />
        </section>
      )}
    </div>
  )
}

function Checking() {
  return (
    <p className="settings-note">
      <Spinner /> Checking QuartzMill Cloud…
    </p>
  )
}

type AccountProps = Omit<SettingsAccountPanelProps, 'account' | 'onOpen' | 'children'> & {
  account: CloudAuthState
}

function Account({ account, ...actions }: AccountProps) {
  const { status, storageMode, user, device } = account
  const signedIn = status === 'signed_in'
  return (
    <section className="settings-block">
      <Heading
        level={4}
        label="QuartzMill Cloud"
        title={signedIn ? 'Account connected' : 'Connect this desktop'}
        note={`Sign in through ${new URL(CLOUD_ADDRESS).host}. QuartzMill stores only its encrypted account session on this computer; provider refresh credentials stay in cloud.`}
      />
      {signedIn && (
        <dl className="settings-facts">
          <dt>Account</dt>
          <dd>{user?.email ?? 'QuartzMill account'}</dd>
          <dt>Device</dt>
          <dd>{device?.label ?? 'This desktop'}</dd>
          <dt>Session storage</dt>
          <dd>{storageMode === 'persistent' ? 'OS protected' : 'This session only'}</dd>
        </dl>
      )}
      <AccountActions status={status} {...actions} />
      <AccountNotes account={account} />
    </section>
  )
}

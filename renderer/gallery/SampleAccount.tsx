import { useState } from 'react'
import type { CloudAuthState } from '../../shared/cloudAccount'
import { SettingsAccountPanel } from '../account/SettingsAccountPanel'

const signedOut: CloudAuthState = { status: 'signed_out', storageMode: 'persistent' }
const signedIn: CloudAuthState = {
  status: 'signed_in',
  storageMode: 'session-only',
  user: { id: 'ines', email: 'ines.carvalho@northgate.example' },
  device: { id: 'desk', label: 'ines-desk', platform: 'linux' },
}

/** An account that is signed in by the second click. */
export function SampleAccount() {
  const [account, setAccount] = useState(signedOut)
  return (
    <SettingsAccountPanel
      account={account}
      onOpen={() => {}}
      onSignIn={() => setAccount({ ...signedOut, status: 'awaiting_browser' })}
      onCancel={() => setAccount(signedIn)}
      onSignOut={() => setAccount({ ...signedOut, status: 'denied' })}
    />
  )
}

import { useState } from 'react'
import type { CloudAuthState } from '../../shared/cloud/cloudAccount'
import type { CloudSetupSyncStatus } from '../../shared/cloud/cloudSetupSync'
import { SettingsAccountPanel } from '../account/SettingsAccountPanel'
import { SetupSyncPanel } from '../account/SetupSyncPanel'
import { sampleSetup } from '../account/testing/sampleSetup'
import { pause } from './sampleWork'

const signedOut: CloudAuthState = { status: 'signed_out', storageMode: 'persistent' }
const signedIn: CloudAuthState = {
  status: 'signed_in',
  storageMode: 'session-only',
  user: { id: 'ines', email: 'ines.carvalho@northgate.example' },
  device: { id: 'desk', label: 'ines-desk', platform: 'linux' },
}
const apart: CloudSetupSyncStatus = {
  ...sampleSetup,
  status: 'idle',
  conflicts: [],
  workspaces: [{ localWorkspaceId: 'home', mode: 'local' }],
}

/** An account that is signed in by the second click, and a workspace that joins it by the third. */
export function SampleAccount() {
  const [account, setAccount] = useState(signedOut)
  const [setup, setSetup] = useState(apart)
  const change = async (next: CloudSetupSyncStatus) => {
    setSetup({ ...setup, status: 'syncing' })
    await pause()
    setSetup(next)
  }
  return (
    <SettingsAccountPanel
      account={account}
      onOpen={() => {}}
      onSignIn={() => setAccount({ ...signedOut, status: 'awaiting_browser' })}
      onCancel={() => setAccount(signedIn)}
      onSignOut={() => setAccount({ ...signedOut, status: 'denied' })}
    >
      <SetupSyncPanel
        workspace={{ id: 'home', name: 'Northgate Payments' }}
        setup={setup}
        onOpen={() => {}}
        onSync={() => void change(sampleSetup)}
        onAdopt={() => void change(sampleSetup)}
        onResolve={() => void change({ ...sampleSetup, status: 'idle', conflicts: [] })}
      />
    </SettingsAccountPanel>
  )
}

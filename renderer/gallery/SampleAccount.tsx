/*
 * Plays through signing in and syncing with local state alone, so both panels can be clicked
 * without a server. Account and setup are separate states, so signing out leaves the setup as it
 * was. Each sync step shows 'syncing', waits for the pause and then puts in a result that was
 * worked out beforehand.
 */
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
  storageMode: 'persistent',
  user: { id: 'ines', name: 'Ines Carvalho', email: 'ines.carvalho@northgate.example' },
  device: { id: 'desk', label: 'ines-desk', platform: 'linux' },
}
const fresh: CloudSetupSyncStatus = {
  ...sampleSetup,
  status: 'idle',
  pendingOperations: 0,
  conflicts: [],
  workspaces: [{ localWorkspaceId: 'home', mode: 'local' }],
}
/** Asks whether a workspace of the account is the same as the one that is here. */
const matchQuestion = {
  operationId: '0d3c5f6a-7c1f-4d0f-9d0a-5a1b0c9e7f22',
  entityType: 'workspace',
  entityId: 'home',
  name: 'Northgate Payments',
  code: 'adoption_required',
  cloudWorkspaceId: 'cloud-2',
  currentRevision: 1,
}
/**
 * Spreads fresh, so it keeps the same workspaces array. onSync compares that array by identity,
 * and asks again until an answer or an adoption has replaced it.
 */
const asked: CloudSetupSyncStatus = {
  ...fresh,
  status: 'conflict',
  conflicts: [matchQuestion, ...sampleSetup.conflicts],
  lastSyncedAt: new Date().toISOString(),
}

/** An account that is signed in by the second click. Its first sync asks two questions. */
export function SampleAccount() {
  const [account, setAccount] = useState(signedOut)
  const [setup, setSetup] = useState(fresh)
  const change = async (next: CloudSetupSyncStatus) => {
    // Only the status changes here, so open conflicts stay in the state during the pause.
    setSetup({ ...setup, status: 'syncing' })
    await pause()
    setSetup(next)
  }
  const decide = (operationId: string) => {
    const conflicts = setup.conflicts.filter(conflict => conflict.operationId !== operationId)
    const { workspaces } = sampleSetup
    // With two conflicts, the first answer leaves one and the status stays 'conflict'; the second
    // leaves none and gives 'idle'. Taking the workspaces of sampleSetup makes the next sync
    // return the same setup instead of the questions.
    return change({ ...setup, status: conflicts.length ? 'conflict' : 'idle', conflicts, workspaces })
  }
  return (
    <SettingsAccountPanel
      account={account}
      onOpen={() => {}}
      onSignIn={() => setAccount({ ...signedOut, status: 'awaiting_browser' })}
      onCancel={() => setAccount(signedIn)}
      onSignOut={() => setAccount({ ...signedOut, storageMode: 'session-only', status: 'denied' })}
    >
      <SetupSyncPanel
        workspace={{ id: 'home', name: 'Northgate Payments' }}
        setup={setup}
        onOpen={() => {}}
        onSync={() => void change(setup.workspaces === fresh.workspaces ? asked : setup)}
        onAdopt={() => void change({ ...fresh, workspaces: sampleSetup.workspaces })}
        onResolve={({ operationId }) => void decide(operationId)}
      />
    </SettingsAccountPanel>
  )
}

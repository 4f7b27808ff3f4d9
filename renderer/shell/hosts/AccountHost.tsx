/*
 * Joins the cloud account with the syncing of a workspace's setup in one settings panel. The
 * account part is drawn in any state, and the setup part goes inside it as a child.
 */
import { SettingsAccountPanel } from '../../account/SettingsAccountPanel'
import { SetupSyncPanel } from '../../account/SetupSyncPanel'
import { readyRoot } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function AccountHost({ state, actions }: ShellProps) {
  // Without a ready root there is no active workspace to sync, so only the account's own controls
  // are shown then.
  const root = readyRoot(state)
  return (
    <SettingsAccountPanel
      account={state.cloudAccount}
      onOpen={actions.checkCloudAccount}
      onSignIn={actions.signInToCloud}
      onCancel={actions.cancelCloudSignIn}
      onSignOut={actions.signOutOfCloud}
    >
      {root && (
        <SetupSyncPanel
          workspace={root.activeWorkspace}
          setup={state.setupSync}
          failure={state.setupSyncFailure}
          onOpen={actions.checkSetupSync}
          onSync={actions.syncSetup}
          onAdopt={actions.adoptSetup}
          onResolve={actions.resolveSetupConflict}
        />
      )}
    </SettingsAccountPanel>
  )
}

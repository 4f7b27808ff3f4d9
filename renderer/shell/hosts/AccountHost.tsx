import { SettingsAccountPanel } from '../../account/SettingsAccountPanel'
import type { ShellProps } from './ShellProps'

export function AccountHost({ state, actions }: ShellProps) {
  return (
    <SettingsAccountPanel
      account={state.cloudAccount}
      onOpen={actions.checkCloudAccount}
      onSignIn={actions.signInToCloud}
      onCancel={actions.cancelCloudSignIn}
      onSignOut={actions.signOutOfCloud}
    />
  )
}

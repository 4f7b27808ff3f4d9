/*
 * Shows the wizard for connecting one provider in a dialog of its own, as long as the state names
 * a provider.
 */
import { ProviderConnectionWizard } from '../../settings/wizards/ProviderConnectionWizard'
import { isSignedInToCloud, readyRoot } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function ConnectionWizardHost({ state, actions }: ShellProps) {
  const { connectionWizard: providerId } = state
  if (!providerId) return null
  const workspace = readyRoot(state)?.activeWorkspace
  // Called without a provider, which ends the wizard.
  const close = () => actions.connectInDialog()
  // The key makes another workspace or provider start with a fresh wizard, without earlier input.
  return (
    <ProviderConnectionWizard
      key={`${workspace?.id} ${providerId}`}
      providerId={providerId}
      workspaceName={workspace?.name}
      signedInToCloud={isSignedInToCloud(state)}
      onCancel={close}
      onDone={close}
      onConnected={connection => actions.handleProviderConnected(providerId, connection)}
    />
  )
}

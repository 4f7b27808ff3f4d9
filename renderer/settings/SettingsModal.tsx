/*
 * Shows the settings dialog, whose body is either the wizard for the provider in
 * `connectionWizardProvider` or the tabbed sections. The caller owns both the active tab and the
 * choice of provider: a switch goes out through a callback and comes back as a prop. Props that
 * aren't picked out by name in the parameters travel on together as `inputs`, first to the
 * sections and from there to the content of the tabs.
 */
import './settings.css'
import { Dialog } from '../foundation/components/Dialog'
import type { ShownConnection } from '../model/ShownConnection'
import { SettingsSections } from './SettingsSections'
import type { SettingsTab, SettingsTabInputs } from './settingsTabs'
import { ProviderConnectionWizard } from './wizards/ProviderConnectionWizard'

export interface SettingsModalProps extends SettingsTabInputs {
  activeTab: SettingsTab
  onSelectTab: (tab: SettingsTab) => void
  onClose: () => void
  /** The provider that is being connected. Its wizard takes the place of the tabs. */
  connectionWizardProvider?: string
  /**
   * Serves for leaving the wizard either way: it is passed on as `onCancel` and as `onDone`.
   */
  onConnectionWizardBack: () => void
  onConnectionWizardConnected: (providerId: string, connection: ShownConnection) => void
}

export function SettingsModal({
  activeTab,
  onSelectTab,
  onClose,
  connectionWizardProvider: providerId,
  onConnectionWizardBack,
  onConnectionWizardConnected,
  ...inputs
}: SettingsModalProps) {
  // The id is part of the key of either body, so a change of workspace mounts a fresh one. The
  // wizard's key also holds the provider, so nothing entered for one provider is carried over to
  // the next.
  const { id, name } = inputs.activeWorkspace
  return (
    <Dialog
      label="Preferences"
      title="Settings"
      className="settings-modal"
      closeOnBackdrop={!providerId}
      onClose={onClose}
    >
      {providerId ? (
        <ProviderConnectionWizard
          key={`${id} ${providerId}`}
          providerId={providerId}
          workspaceName={name}
          signedInToCloud={inputs.signedInToCloud}
          renewed={inputs.connections.find(
            connection => connection.providerId === providerId && connection.status === 'connected',
          )}
          variant="inline"
          doneLabel="Return to settings"
          onCancel={onConnectionWizardBack}
          onDone={onConnectionWizardBack}
          onConnected={connection => onConnectionWizardConnected(providerId, connection)}
        />
      ) : (
        // Another workspace gets sections of its own: an open question was about the workspace before.
        <SettingsSections key={id} activeTab={activeTab} onSelectTab={onSelectTab} inputs={inputs} />
      )}
    </Dialog>
  )
}

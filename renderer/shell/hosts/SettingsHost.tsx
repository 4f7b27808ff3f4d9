/*
 * Fills the settings dialog, whose tabs share one large set of props: account, appearance,
 * workspace, connections and sync. Values are read from the state on each draw and changes go out
 * as actions, so nothing is kept here. The account tab is handed over as a finished element, the
 * speech trials as a function that the dialog calls.
 */
import { SettingsModal } from '../../settings/SettingsModal'
import { SpeechTrials } from '../../standups/trials/SpeechTrials'
import {
  gitlabConnected,
  isSignedInToCloud,
  jiraConnected,
  preferencesOf,
  readyRoot,
  scopedDocs,
  selectedDocument,
  shownConnections,
  tickedProjects,
} from '../state/derive'
import { AccountHost } from './AccountHost'
import type { ShellProps } from './ShellProps'

export function SettingsHost({ state, actions }: ShellProps) {
  // Must come before the check below, since the active workspace, the list of workspaces and the
  // connections are all read from it.
  const root = readyRoot(state)
  // An open dialog also disappears while the root isn't ready. `settingsModalOpen` isn't changed
  // by that, so it comes back with the root if nothing else has closed it.
  if (!root || !state.settingsModalOpen) return null
  const preferences = preferencesOf(state)
  // Connecting from here uses `connectInSettings`, which shows the wizard inside this dialog,
  // whereas `connectInDialog` opens one of its own. With a provider it starts the wizard, and
  // without one it goes back to the tabs. Handlers that need a fixed argument are wrapped for that
  // reason: passed bare, `connectInSettings` would take whatever the dialog hands its callback as
  // the provider. Signing in only switches to the account tab, where `AccountHost` does the rest.
  return (
    <SettingsModal
      activeTab={state.settingsTab}
      activeWorkspace={root.activeWorkspace}
      workspaces={root.workspaces}
      onSelectTab={actions.selectSettingsTab}
      onClose={actions.closeSettings}
      // The wizard that takes the place of the tabs
      connectionWizardProvider={state.settingsConnectionProvider}
      onConnectionWizardBack={() => actions.connectInSettings()}
      onConnectionWizardConnected={actions.handleProviderConnected}
      account={<AccountHost state={state} actions={actions} />}
      // Appearance
      workspaceTheme={preferences.theme}
      appIcon={preferences.appIcon}
      onWorkspaceThemeChange={actions.handleWorkspaceThemeChange}
      onWorkspaceIconChange={actions.handleWorkspaceIconChange}
      onAppIconChange={actions.handleAppIconChange}
      // Workspace
      onRenameWorkspace={actions.handleRenameWorkspace}
      onExportWorkspace={actions.handleExportWorkspace}
      onImportWorkspace={actions.handleImportWorkspace}
      onDeleteWorkspace={actions.handleDeleteWorkspace}
      // Connections
      connections={shownConnections(state)}
      signedInToCloud={isSignedInToCloud(state)}
      focusProviderId={state.settingsFocusProvider}
      jiraConnected={jiraConnected(state)}
      gitlabConnected={gitlabConnected(state)}
      onSignIn={() => actions.selectSettingsTab('account')}
      onConnectJira={() => actions.connectInSettings('jira')}
      onConnectGitLab={() => actions.connectInSettings('gitlab')}
      onConnectOpenRouter={() => actions.connectInSettings('openrouter')}
      onDisconnectJira={actions.disconnectJira}
      onDisconnectGitLab={actions.disconnectGitLab}
      onDisconnectOpenRouter={actions.disconnectOpenRouter}
      renderSpeechTrials={managed => <SpeechTrials connections={root.connections} managed={managed} />}
      // Sync
      jiraAutoSyncIntervalSeconds={preferences.jiraAutoSyncIntervalSeconds}
      gitlabAutoSyncIntervalSeconds={preferences.gitlabAutoSyncIntervalSeconds}
      confluenceAutoSyncIntervalSeconds={preferences.confluenceAutoSyncIntervalSeconds}
      onJiraAutoSyncChange={actions.changeJiraInterval}
      onGitLabAutoSyncChange={actions.changeGitLabInterval}
      onConfluenceAutoSyncChange={actions.changeConfluenceInterval}
      syncStatus={state.syncStatus}
      syncNowRunning={state.syncNowRunning}
      onSyncNow={actions.syncNow}
      projects={tickedProjects(state)}
      projectState={state.projectState}
      onRefreshProjects={actions.refreshProjects}
      onToggleProject={actions.toggleProject}
      docs={scopedDocs(state)}
      docState={state.docState}
      docMessage={state.docMessage}
      rankedLinkedDocs={state.rankedLinkedDocs}
      selectedDocId={state.selectedDocId}
      selectedDocument={selectedDocument(state)}
      onRefreshDocs={actions.refreshDocs}
      onSelectDoc={actions.selectDoc}
    />
  )
}

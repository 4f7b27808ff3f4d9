/*
 * Holds the actions that change what is visible: views, tabs, rails, drawers, dialogs and
 * settings. Most are a single synchronous write to the store; the collapsed state of the rail is
 * also kept in localStorage, where readRailCollapsed finds it at a later start.
 */
import type { CodeTab } from '../../development/DevelopmentView'
import type { SettingsTab } from '../../settings/settingsTabs'
import type { AppState, WizardProvider } from '../state/appState'
import type { AppStore } from '../state/appStore'
import { jiraConnected, readyRoot } from '../state/derive'
import type { ViewId } from '../views'

const RAIL_COLLAPSED_STORAGE_KEY = 'quartzmill.railCollapsed'

export function readRailCollapsed(): boolean {
  // A missing entry reads as null, so the rail is expanded until somebody collapses it.
  return localStorage.getItem(RAIL_COLLAPSED_STORAGE_KEY) === '1'
}

/**
 * Used for closing and as the base for opening, so settings never open with the provider or wizard
 * of the last visit.
 */
export const closedSettings = {
  settingsModalOpen: false,
  settingsFocusProvider: undefined,
  settingsConnectionProvider: undefined,
} satisfies Partial<AppState>

export const layoutActions = ({ get, set }: AppStore) => {
  function openSettings(settingsTab: SettingsTab = 'appearance', settingsFocusProvider?: string) {
    // The order matters: the closed values come first and are then overwritten. Called without a
    // provider, this leaves the focus undefined.
    set({ ...closedSettings, settingsModalOpen: true, settingsTab, settingsFocusProvider })
  }

  return {
    /** Opens a view from the navigation, and the code view on its first tab again. */
    navigate(activeView: ViewId) {
      // Dropping the request keeps an earlier commit search from being applied when the code view
      // is opened again.
      set({ activeView, activeCodeTab: 'repositories', codeOpenRequest: undefined })
    },

    setActiveCodeTab(activeCodeTab: CodeTab) {
      set({ activeCodeTab })
    },

    // Unlike navigate, this leaves the code view's tab and request alone.
    showView(activeView: ViewId) {
      set({ activeView })
    },

    selectDashboardTab(dashboardTab: AppState['dashboardTab']) {
      set({ dashboardTab })
    },

    setRailCollapsed(railCollapsed: boolean) {
      set({ railCollapsed })
      localStorage.setItem(RAIL_COLLAPSED_STORAGE_KEY, railCollapsed ? '1' : '0')
    },

    toggleAgentRail() {
      // Both values derive from the same previous state: opening the rail by hand also counts as
      // calling the agent, and closing it withdraws the call.
      set(({ agentRailOpen }) => ({ agentRailOpen: !agentRailOpen, agentRailCalled: !agentRailOpen }))
    },

    answerAgentCall() {
      set({ agentRailCalled: false })
    },

    setAgentRailWidth(agentRailWidth: number) {
      set({ agentRailWidth })
    },

    setStandupPresentationActive(standupPresentationActive: boolean) {
      set({ standupPresentationActive })
    },

    closeTicketDrawer() {
      set({ ticketDrawerOpen: false })
    },

    setTicketDrawerWidth(ticketDrawerWidth: number) {
      set({ ticketDrawerWidth })
    },

    selectBoard(selectedBoardId: string) {
      set({ selectedBoardId })
    },

    selectSprint(selectedSprintId: string) {
      set({ selectedSprintId })
    },

    openCommandPalette() {
      set({ commandPaletteOpen: true })
    },

    closeCommandPalette() {
      set({ commandPaletteOpen: false })
    },

    openSettings,

    closeSettings() {
      set(closedSettings)
    },

    selectSettingsTab(settingsTab: SettingsTab) {
      // Choosing a tab by hand ends the focus on a provider that an earlier link had asked for.
      set({ settingsTab, settingsFocusProvider: undefined })
    },

    /** Shows a provider's wizard in place of the settings' tabs, or the tabs again, at the provider it was for. */
    connectInSettings(settingsConnectionProvider?: WizardProvider) {
      // Opening the wizard for openrouter sets the focus to it too. Leaving with undefined keeps
      // that focus, which is how the tabs return to the same provider.
      set(({ settingsFocusProvider }) => ({
        settingsConnectionProvider,
        settingsFocusProvider: settingsConnectionProvider ?? settingsFocusProvider,
      }))
    },

    /** Shows a provider's wizard over the page, or takes it away. */
    connectInDialog(connectionWizard?: WizardProvider) {
      set({ connectionWizard })
    },

    connectOpenRouter() {
      set({ connectionWizard: 'openrouter' })
    },

    openNewTask() {
      // Without a ready root the request is ignored, with neither dialog nor settings opened.
      if (!readyRoot(get())) return
      // A new task needs Jira, so without a connection the user is led to the place where it can
      // be made.
      if (jiraConnected(get())) set({ newTaskDialogOpen: true })
      else openSettings('connections', 'jira')
    },

    closeNewTask() {
      set({ newTaskDialogOpen: false })
    },
  }
}

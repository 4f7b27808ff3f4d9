/*
 * Builds the actions that start the shell, that switch, create, import, delete and rename
 * workspaces, and that save their looks. An action that changes the shown workspace gets a payload
 * from the bridge and hands it to show, which loads the first lists and sets both together. Apart
 * from boot, these actions run inside whileSwitching, which marks the switch and keeps the state
 * in which it began. The variables of the closure link the calls: newest lets late lists be
 * dropped, and endedWork holds what a left workspace has to tell until it is shown again.
 */
import type { AppIconId } from '../../../shared/workspaces/preferences'
import type { ThemeId } from '../../../shared/workspaces/themes'
import type { Bootstrap } from '../../../shared/workspaces/workspaces'
import { failureText } from '../../foundation/failureText'
import { forgetSprintAiReports } from '../../model/sprintAiReport'
import { addTickets } from '../state/addTickets'
import { applyBootstrap } from '../state/applyBootstrap'
import type { AppState } from '../state/appState'
import { initialWorkspaceLists, type WorkspaceScopedData } from '../state/appState'
import type { AppStore } from '../state/appStore'
import { activeWorkspaceId, readyRoot } from '../state/derive'
import { describeEndedWork } from '../state/endedWork'
import { changeRoot } from '../state/reload'
import { savePreferences } from '../state/savePreferences'
import { applyWorkspaceScopedData, FIRST_TICKETS, loadFirstLists } from '../state/workspaceLists'
import { readSyncStatus } from '../sync/takeSyncStatus'
import { closedSettings } from './layout'
import { showFailure } from './notices'

export const workspaceActions = (store: AppStore, checkCloudAccount: () => Promise<void>) => {
  const { get, set, forThisWorkspace, bridge } = store

  // The payload of the latest call of show. It is compared by identity, so two payloads of the
  // same workspace are told apart as well.
  let newest: Bootstrap | undefined
  /** What each workspace tells, once somebody comes back, of the work that ended when it was left. */
  const endedWork = new Map<string, Partial<AppState>>()
  /** The state in which a switch to another workspace began. */
  let stateBeforeSwitch: AppState | undefined

  /** A workspace appears together with its lists: without them it would look empty, or like the one before. */
  async function show(payload: Bootstrap) {
    newest = payload
    const { id } = payload.activeWorkspace
    const appear = (lists: WorkspaceScopedData) => {
      // Lists can arrive out of order. If B is asked for while the lists of A still load, A must
      // not cover B when they come.
      if (payload !== newest) return
      bridge.showsWorkspace(id)
      // Has to be read before the set below, which puts the new workspace in the place of the one
      // that is left.
      const left = activeWorkspaceId(get())
      if (left && left !== id) endedWork.set(left, describeEndedWork(stateBeforeSwitch ?? get(), get()))
      // Later spreads win: the lists go over the bootstrap, and the account of ended work goes
      // over both. It is deleted afterwards, so it is told once.
      set({ ...applyBootstrap(payload), ...applyWorkspaceScopedData(lists), ...endedWork.get(id) })
      endedWork.delete(id)
      stateBeforeSwitch = undefined
    }
    try {
      const tellMissing = (error: unknown) => {
        if (payload === newest) showFailure(store, error, 'Unable to load the repositories.', id)
      }
      appear(await loadFirstLists(bridge.inWorkspace(id), tellMissing))
    } catch (error) {
      // The workspace opens with the initial lists even if loading failed. The error still goes on
      // to the caller, which chooses how to tell it.
      appear(initialWorkspaceLists)
      if (payload === newest) set({ isBehindJira: true })
      throw error
    }
    // Neither this nor the reading of further tickets is awaited, so the switch ends as soon as
    // the first lists are shown.
    void readSyncStatus(store)
    if (payload === newest) void readOtherTickets()
  }

  /** Reads the tickets without which the workspace opened: the rest of the shown space, then the other spaces. */
  async function readOtherTickets() {
    // Taken before the first await, while the workspace that the tickets belong to is still shown.
    // A falsy result of settle ends the reading and keeps a failure quiet.
    const settle = forThisWorkspace()
    const { tickets: first } = get()
    const exceptProjectId = first[0]?.projectId
    // Without tickets, or with tickets of several projects, there is no single space to leave out,
    // so nothing more is read.
    if (!exceptProjectId || first.some(({ projectId }) => projectId !== exceptProjectId)) return
    const own = bridge.inWorkspace()
    set({ ticketsToCome: true })
    try {
      // Only a full first batch suggests that the shown space has more tickets. A shorter one is
      // taken as complete.
      if (first.length === FIRST_TICKETS) {
        const shown = await own.listJiraTickets({ ofShownSpace: true })
        if (!settle(addTickets(shown))) return
      }
      const others = await own.listJiraTickets({ exceptProjectId })
      settle(addTickets(others))
    } catch (error) {
      if (settle({ isBehindJira: true })) showFailure(store, error, 'Unable to load all tickets.')
    }
    settle({ ticketsToCome: false })
  }

  async function whileSwitching<Result>(run: () => Promise<Result>): Promise<Result> {
    // When switches overlap, the earliest state is kept, not one from the middle of a switch.
    stateBeforeSwitch ??= get()
    set({
      workspaceSwitchState: 'switching',
      // What these dialogs were about to do was meant for the workspace that is left.
      connectionWizard: undefined,
      settingsConnectionProvider: undefined,
      newTaskDialogOpen: false,
    })
    try {
      return await run()
    } finally {
      // Runs after a failure too. If the state stayed at switching, cycleWorkspace would do
      // nothing from then on.
      stateBeforeSwitch = undefined
      set({ workspaceSwitchState: 'idle' })
    }
  }

  // Replaces the whole root, so the workspace gives way to the error. Actions that leave it in
  // view use showFailure instead.
  const showError = (error: unknown, fallback: string) =>
    set({ root: { status: 'error', message: failureText(error, fallback) } })

  async function handleSelectWorkspace(workspaceId: string) {
    try {
      await whileSwitching(async () => show(await bridge.setActiveWorkspace(workspaceId)))
    } catch (error) {
      showError(error, 'Unable to switch workspace.')
    }
  }

  /** A name or an icon has changed. When another workspace is shown by now, only the list is news. */
  function applyUpdate(payload: Bootstrap) {
    const { workspaces, activeWorkspace } = payload
    // Spreading false adds nothing, so the root keeps its own active workspace when the payload is
    // about another.
    set(
      changeRoot(root => ({
        workspaces,
        ...(activeWorkspace.id === root.activeWorkspace.id && { activeWorkspace }),
      })),
    )
  }

  return {
    async boot() {
      try {
        const payload = await bridge.bootstrap()
        // Not awaited, so the account check doesn't hold up the first workspace.
        if (payload.hasCloudSession) void checkCloudAccount()
        await show(payload)
      } catch (error) {
        showError(error, 'Unable to start QuartzMill.')
      }
    },

    handleSelectWorkspace,

    async cycleWorkspace() {
      const root = readyRoot(get())
      if (!root || get().workspaceSwitchState === 'switching') return
      const { workspaces, activeWorkspace } = root
      const position = workspaces.findIndex(({ id }) => id === activeWorkspace.id)
      // The remainder wraps around: of three workspaces, position 2 leads to 3 % 3 = 0. An unknown
      // active workspace gives -1 and so leads to the first.
      const next = workspaces[(position + 1) % workspaces.length]
      if (next && next.id !== activeWorkspace.id) await handleSelectWorkspace(next.id)
    },

    async handleCreateWorkspace(name: string, icon?: string, theme?: ThemeId) {
      try {
        await whileSwitching(async () => show(await bridge.createWorkspace({ name, icon, theme })))
      } catch (error) {
        showFailure(store, error, 'Unable to create workspace.')
      }
    },

    /** The settings, which ask for it, tell of a failure. They close with the workspace that they were for. */
    async handleImportWorkspace(): Promise<void> {
      await whileSwitching(async () => {
        const { imported, bootstrap, warnings = [] } = await bridge.importWorkspace()
        // Nothing was imported, so the shown workspace and the open settings stay as they are.
        if (!imported || !bootstrap) return
        await show(bootstrap)
        const { id: workspaceId, name } = bootstrap.activeWorkspace
        const text = [`Workspace “${name}” was imported.`, ...warnings].join(' ')
        set({ ...closedSettings, appNotice: { kind: 'info', text, workspaceId } })
      })
    },

    async handleDeleteWorkspace(workspaceId: string) {
      set(closedSettings)
      try {
        await whileSwitching(async () => {
          // Read while the workspace still exists, because the ids are needed after the deletion
          // to forget its reports. If this fails, nothing is deleted.
          const connections = await bridge.inWorkspace(workspaceId).listConnections()
          const left = await bridge.deleteWorkspace(workspaceId)
          if (get().appNotice?.workspaceId === workspaceId) set({ appNotice: undefined })
          for (const { id } of connections) forgetSprintAiReports(id)
          await show(left)
        })
      } catch (error) {
        showFailure(store, error, 'Unable to delete workspace.', workspaceId)
      }
    },

    async handleRenameWorkspace(workspaceId: string, name: string) {
      // Not caught here: a failed rename is left to the caller.
      applyUpdate(await bridge.updateWorkspace({ workspaceId, name }))
    },

    async handleWorkspaceIconChange(icon: string | undefined) {
      const workspaceId = activeWorkspaceId(get())
      if (!workspaceId) return
      try {
        // A removed icon is sent as null, unlike in a rename, which leaves the icon out.
        applyUpdate(await bridge.updateWorkspace({ workspaceId, icon: icon ?? null }))
      } catch (error) {
        showFailure(store, error, 'Unable to save workspace icon.')
      }
    },

    async handleWorkspaceThemeChange(theme: ThemeId) {
      try {
        await savePreferences(store, { theme }, () => bridge.setTheme(theme))
      } catch (error) {
        showFailure(store, error, 'Unable to save theme.')
      }
    },

    async handleAppIconChange(appIcon: AppIconId) {
      try {
        await savePreferences(store, { appIcon }, () => bridge.setAppIcon(appIcon))
      } catch (error) {
        showFailure(store, error, 'Unable to change the app icon.')
      }
    },

    async handleExportWorkspace(workspaceId: string) {
      const { exported, path } = await bridge.exportWorkspace(workspaceId)
      // Without an export or a path there is no notice; a rejected call reaches the caller.
      if (exported && path) set({ appNotice: { kind: 'info', text: `Workspace exported to ${path}` } })
    },

    /** Tells news of a workspace, which may not be shown any more. */
    tellNews(workspaceId: string | undefined, news: { kind: 'info' | 'error'; text: string }) {
      set({ appNotice: { ...news, workspaceId } })
    },

    dismissNotice() {
      set({ appNotice: undefined })
    },
  }
}

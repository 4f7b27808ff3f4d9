import type { AgentTurnProgressEvent } from '../../../shared/assistant/assistant'
import type { SetAgentSettingsInput } from '../../../shared/workspaces/preferences'
import { failureText } from '../../foundation/failureText'
import type { AppStore } from '../state/appStore'
import { preferencesOf, tickedProjects } from '../state/derive'
import { savePreferences } from '../state/savePreferences'
import { showFailure } from './notices'

export const scopeActions = (store: AppStore) => {
  const { get, set, forThisWorkspace, bridge } = store

  /** The spaces are saved together. A choice that can't be saved still holds until the page closes. */
  async function setActiveSpaces(
    change: { activeJiraSpaceId: string } | { activeConfluenceSpaceId: string },
  ) {
    const { activeJiraSpaceId, activeConfluenceSpaceId } = preferencesOf(get())
    const spaces = { activeJiraSpaceId, activeConfluenceSpaceId, ...change }
    await savePreferences(store, change, () => bridge.setActiveSpaces(spaces)).catch(() => {})
  }

  return {
    setActiveJiraSpace: (activeJiraSpaceId: string) => setActiveSpaces({ activeJiraSpaceId }),
    setActiveConfluenceSpace: (activeConfluenceSpaceId: string) =>
      setActiveSpaces({ activeConfluenceSpaceId }),

    /** A setting that can't be saved still holds until the page closes. */
    async saveAgentSettings(change: SetAgentSettingsInput) {
      await savePreferences(store, change, () => bridge.setAgentSettings(change)).catch(() => {})
    },

    /** The model that a workspace asks first becomes its choice, so it is shown as that. */
    async learnFirstModel({ progress }: AgentTurnProgressEvent) {
      if (progress.kind !== 'status' || preferencesOf(get()).selectedModelId) return
      await savePreferences(store, {}, () => bridge.setAgentSettings({})).catch(() => {})
    },

    /** The empty text means that nobody is chosen. */
    async setMyJiraUser(myJiraUserId: string) {
      try {
        await savePreferences(store, { myJiraUserId }, () => bridge.setAgentSettings({ myJiraUserId }))
      } catch (error) {
        showFailure(store, error, 'Unable to save who you are.')
      }
    },

    /** The settings that asked lie above the rail, so they tell of a failure as well. */
    async refreshProjects() {
      const settle = forThisWorkspace()
      set({ projectState: 'loading', syncMessage: undefined })
      try {
        const projects = await bridge.refreshJiraProjects()
        settle({
          projects,
          projectState: 'idle',
          syncMessage: `Loaded ${projects.length} Jira projects. Run Sync Jira to pull tasks and docs.`,
        })
      } catch (error) {
        settle({ projectState: 'error', syncMessage: failureText(error, 'Unable to load Jira projects.') })
        throw error
      }
    },

    /** The whole set is sent, so a quick second tick builds on what the first one asked for. */
    async toggleProject(projectId: string) {
      const settle = forThisWorkspace()
      const chosen = tickedProjects(get()).flatMap(({ id, selected }) => (selected ? id : []))
      const intended = chosen.includes(projectId)
        ? chosen.filter(id => id !== projectId)
        : [...chosen, projectId]
      set({ intendedProjectIds: intended })
      try {
        const saved = await bridge.setSelectedJiraProjects(intended)
        settle({ projects: saved })
      } finally {
        settle(state => (state.intendedProjectIds === intended ? { intendedProjectIds: undefined } : {}))
      }
    },

    async setSelectedGitLabProjects(projectIds: string[]) {
      const settle = forThisWorkspace()
      const gitlabProjects = await bridge.setSelectedGitLabProjects(projectIds)
      settle({ gitlabProjects })
    },

    async refreshTeams() {
      const settle = forThisWorkspace()
      const teams = await bridge.listTeams()
      settle({ teams })
    },
  }
}

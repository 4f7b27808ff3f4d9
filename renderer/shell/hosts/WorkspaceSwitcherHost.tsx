/*
 * Feeds the workspace switcher of the expanded rail with the workspaces, the Jira and Confluence
 * spaces to choose from and the active one of each. Choices go straight to the actions, and the
 * result comes back through the state, as nothing is kept here.
 */
import {
  activeConfluenceSpaceId,
  activeJiraSpaceId,
  confluenceSpaceOptions,
  jiraConnected,
  jiraSpaceOptions,
  preferencesOf,
  readyRoot,
} from '../state/derive'
import { WorkspaceSwitcher } from '../workspaces/WorkspaceSwitcher'
import type { ShellProps } from './ShellProps'

export function WorkspaceSwitcherHost({ state, actions }: ShellProps) {
  const root = readyRoot(state)
  // Without a ready root there are no workspaces to list, so the place in the rail stays empty.
  if (!root) return null
  return (
    <WorkspaceSwitcher
      workspaces={root.workspaces}
      activeWorkspace={root.activeWorkspace}
      activeTheme={preferencesOf(state).theme}
      switching={state.workspaceSwitchState === 'switching'}
      jiraConnected={jiraConnected(state)}
      jiraSpaceOptions={jiraSpaceOptions(state)}
      activeJiraSpaceId={activeJiraSpaceId(state)}
      confluenceSpaceOptions={confluenceSpaceOptions(state)}
      activeConfluenceSpaceId={activeConfluenceSpaceId(state)}
      onSelectWorkspace={actions.handleSelectWorkspace}
      onCreateWorkspace={actions.handleCreateWorkspace}
      onManageWorkspace={actions.manageWorkspace}
      onSelectJiraSpace={actions.setActiveJiraSpace}
      onSelectConfluenceSpace={actions.setActiveConfluenceSpace}
    />
  )
}

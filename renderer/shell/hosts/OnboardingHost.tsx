/*
 * Greets an empty workspace and offers to connect Jira, GitLab or OpenRouter. Each offer opens the
 * same wizard dialog for its provider.
 */
import { WorkspaceEmptyOnboarding } from '../onboarding/WorkspaceEmptyOnboarding'
import { gitlabConnected, jiraConnected, openRouterConnected, readyRoot } from '../state/derive'
import type { ShellProps } from './ShellProps'

export function OnboardingHost({ state, actions }: ShellProps) {
  // Until the root is ready there is no workspace to name, so the name is left empty.
  return (
    <WorkspaceEmptyOnboarding
      workspaceName={readyRoot(state)?.activeWorkspace.name ?? ''}
      jiraConnected={jiraConnected(state)}
      gitlabConnected={gitlabConnected(state)}
      openRouterConnected={openRouterConnected(state)}
      onConnectJira={() => actions.connectInDialog('jira')}
      onConnectGitLab={() => actions.connectInDialog('gitlab')}
      onConnectOpenRouter={() => actions.connectInDialog('openrouter')}
    />
  )
}

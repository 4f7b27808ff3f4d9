/*
 * Shows a setup panel with one connect action each for Jira, GitLab and OpenRouter. It keeps no
 * state: the three booleans decide the wording and how each action looks, and a click only calls
 * the matching callback. The panel does not close itself, so whoever renders it decides when the
 * views take over.
 */
import './workspaceEmptyOnboarding.css'
import { Plug } from 'lucide-react'
import { ConnectAction } from './ConnectAction'

interface WorkspaceEmptyOnboardingProps {
  workspaceName: string
  jiraConnected: boolean
  gitlabConnected: boolean
  openRouterConnected: boolean
  /**
   * Nothing here waits for these callbacks. An action shows as connected only when its boolean
   * arrives changed on a later render.
   */
  onConnectJira: () => void
  onConnectGitLab: () => void
  onConnectOpenRouter: () => void
}

/** Stands in place of every view until the workspace has what the views show. */
export function WorkspaceEmptyOnboarding({
  workspaceName,
  jiraConnected,
  gitlabConnected,
  openRouterConnected,
  onConnectJira,
  onConnectGitLab,
  onConnectOpenRouter,
}: WorkspaceEmptyOnboardingProps) {
  // OpenRouter is left out because it is optional. With it alone connected, this stays false and
  // the heading still reads "Set up"; either Jira or GitLab turns it to "Finish setting up" and
  // brings the note about what opens the views.
  const begun = jiraConnected || gitlabConnected
  return (
    <section className="onboarding qm-scroll">
      <div className="onboarding__panel">
        <Plug size={28} />
        <h2>
          {begun ? 'Finish setting up' : 'Set up'} {workspaceName}
        </h2>
        <p>
          {begun
            ? 'Connect the remaining integrations for this workspace. Credentials stay isolated from your other workspaces.'
            : 'This workspace has no integrations yet. Connect the tools you use for this client or project — credentials stay isolated from your other workspaces.'}
        </p>
        <div className="onboarding__actions">
          <ConnectAction label="Connect Jira" connected={jiraConnected} onClick={onConnectJira} next />
          <ConnectAction
            label="Connect GitLab"
            connected={gitlabConnected}
            onClick={onConnectGitLab}
            next={jiraConnected}
          />
          <ConnectAction
            label="Connect OpenRouter"
            connected={openRouterConnected}
            onClick={onConnectOpenRouter}
            optional
          />
        </div>
        {begun && (
          <p className="small">
            The views open once Jira and GitLab are both connected.{' '}
            {!openRouterConnected && <span>OpenRouter can wait.</span>}
          </p>
        )}
      </div>
    </section>
  )
}

import { findUserFromDb } from '../../store/jira/jiraUsers'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { getWorkspacePreferencesFromDb } from '../../store/workspaces/preferences'

/** Tells whose "my tickets" are, once the user has said on the dashboard who they are. */
export function describeUser(): string[] {
  const { myJiraUserId } = getWorkspacePreferencesFromDb(getActiveWorkspaceId())
  const user = myJiraUserId ? findUserFromDb(myJiraUserId) : undefined
  return user ? [`The user is ${user.displayName} in Jira: "my tickets" are those assigned to them.`] : []
}

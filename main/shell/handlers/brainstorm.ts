/*
 * Lists the active workspace's brainstorm sessions and the issue types that can be created in a
 * Jira project; the other entries refuse.
 */
import { brainstormRequests } from '../../../shared/brainstorm'
import { listCreatableIssueTypes } from '../../atlassian/tickets/createCachedTicket'
import { listBrainstormSessions } from '../../store/assistant/brainstormSessions'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { type Handlers, notBuiltYet } from '../handler'

/**
 * What is named here needs a handler below, since `later` no longer covers it.
 */
const { brainstormSessionsList, brainstormCreateMetadata, ...later } = brainstormRequests

export const brainstormHandlers: Handlers<typeof brainstormRequests> = {
  brainstormSessionsList: () => listBrainstormSessions(getActiveWorkspaceId()),
  brainstormCreateMetadata: ({ jiraProjectKey }) => listCreatableIssueTypes(jiraProjectKey),
  ...notBuiltYet(later, 'brainstorm with the assistant'),
}

/*
 * Answers Jira requests: connecting, choosing projects, reading cached lists, and writing comments
 * and tickets. Writes that carry a person's work are wrapped in saving, so that finishSaving can
 * wait for them, while reads and refreshes are not. The sync is wrapped in thenEmbed.
 */
import type { jiraRequests } from '../../../../shared/jira/jira'
import { draftTicketDescription } from '../../../assistant/drafting/draftTicketDescription'
import { thenEmbed } from '../../../assistant/semantic/scheduleEmbeddingDrain'
import { createJiraConnection, testJiraConnection } from '../../../atlassian/jira/jiraConnection'
import {
  listCachedJiraBoardColumns,
  listCachedJiraBoards,
  listCachedJiraProjects,
  listCachedJiraSprints,
  listCachedJiraTickets,
} from '../../../atlassian/tickets/cachedLists'
import { addCommentToCachedJiraTicket, refreshJiraComments } from '../../../atlassian/tickets/comments'
import { createCachedTicket } from '../../../atlassian/tickets/createCachedTicket'
import { refreshJiraProjects, setSelectedJiraProjects } from '../../../atlassian/tickets/projects'
import { rankCachedJiraTicket } from '../../../atlassian/tickets/rankCachedTicket'
import {
  getCachedJiraEditMetadata,
  updateCachedJiraTicket,
} from '../../../atlassian/tickets/updateCachedTicket'
import { listCommentsFromDb } from '../../../store/jira/comments'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { cancelJiraSync } from '../../../sync/syncRegistry'
import { disconnectProvider, replaceConnection } from '../../connections/connectProvider'
import { runManualJiraSync } from '../../sync/manualSyncs'
import type { Handlers } from '../handler'
import { saving } from '../saving'

/**
 * A handler wrapped in saving receives the input alone, since the wrapper takes one parameter and
 * passes on no calling window. One that needs the window can't be wrapped as it is.
 */
export const jiraHandlers: Handlers<typeof jiraRequests> = {
  jiraConnect: async input => {
    // The result is used twice below, for the connection and for the cloudId. A rejected test ends
    // the request before the stored connection is replaced.
    const tested = await testJiraConnection(input)
    const { apiToken } = input
    // A test that yields no cloudId still hands over a string, so the second argument has the same
    // two string fields for every site.
    return replaceConnection(createJiraConnection(input, tested), { apiToken, cloudId: tested.cloudId ?? '' })
  },
  jiraDisconnect: () => disconnectProvider('jira'),
  jiraRefreshProjects: refreshJiraProjects,
  jiraListProjects: listCachedJiraProjects,
  jiraListSprints: listCachedJiraSprints,
  jiraListBoards: listCachedJiraBoards,
  jiraListBoardColumns: listCachedJiraBoardColumns,
  jiraSetSelectedProjects: ({ projectIds }) => setSelectedJiraProjects(projectIds),
  jiraListTickets: listCachedJiraTickets,
  jiraListComments: ({ ticketId }) => listCommentsFromDb(ticketId),
  jiraRefreshComments: ({ ticketId }) => refreshJiraComments(ticketId),
  jiraAddComment: saving(({ ticketId, body }) => addCommentToCachedJiraTicket(ticketId, body)),
  jiraGetEditMetadata: ({ ticketId }) => getCachedJiraEditMetadata(ticketId),
  jiraUpdateTicket: saving(updateCachedJiraTicket),
  jiraRankTicket: saving(rankCachedJiraTicket),
  jiraCreateTicket: saving(createCachedTicket),
  jiraDraftTicketDescription: draftTicketDescription,
  jiraSync: thenEmbed(runManualJiraSync),
  // Cancels by the workspace active now. A sync begun in another workspace before a switch isn't
  // the one named here.
  jiraCancelSync: () => ({ cancelled: cancelJiraSync(getActiveWorkspaceId()) }),
}

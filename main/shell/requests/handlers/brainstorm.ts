/*
 * Answers the brainstorm requests, from sessions and their resources to messages and the ticket
 * drafts that come out of them. A message runs as a turn under a key made from its session, which
 * lets sessions be answered side by side. Deleting a session uses that key to stop its turn. A
 * draft can be changed, dismissed or made into a Jira ticket.
 */
import type { brainstormRequests } from '../../../../shared/assistant/brainstorm'
import {
  createTicketFromDraft,
  dismissDraft,
  listDrafts,
} from '../../../assistant/brainstorm/createTicketFromDraft'
import { sendBrainstormMessage } from '../../../assistant/brainstorm/sendBrainstormMessage'
import { cancelAgentTurn } from '../../../assistant/turns/turnRegistry'
import { listCreatableIssueTypes } from '../../../atlassian/tickets/createCachedTicket'
import { updateBrainstormDraft } from '../../../store/assistant/brainstormDrafts'
import { listBrainstormMessages } from '../../../store/assistant/brainstormMessages'
import {
  addBrainstormResource,
  listBrainstormResources,
  removeBrainstormResource,
} from '../../../store/assistant/brainstormResources'
import {
  createBrainstormSession,
  deleteBrainstormSession,
  listBrainstormSessions,
  requireBrainstormSession,
  updateBrainstormSession,
  updateBrainstormSessionContext,
} from '../../../store/assistant/brainstormSessions'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { answerTurn, turnRegistryKey } from '../answerTurn'
import type { Handlers } from '../handler'
import { saving } from '../saving'

export const brainstormHandlers: Handlers<typeof brainstormRequests> = {
  brainstormSessionsList: () => listBrainstormSessions(getActiveWorkspaceId()),
  // The session is required first, so an id for which that throws ends the request before the
  // resources are read.
  brainstormSessionGet: ({ id }) => ({
    session: requireBrainstormSession(id),
    resources: listBrainstormResources(id),
  }),
  brainstormSessionCreate: input => createBrainstormSession(getActiveWorkspaceId(), input),
  brainstormSessionUpdate: ({ id, patch }) => updateBrainstormSession(id, patch),
  // The session is deleted before its turn is cancelled, so if the deletion throws, the answer
  // goes on.
  brainstormSessionDelete: ({ id }) => {
    deleteBrainstormSession(id)
    // Nobody reads what is still being answered, but it would go on to cost, and to propose changes.
    cancelAgentTurn(turnRegistryKey(`brainstorm:${id}`))
    return { deleted: true }
  },
  brainstormSessionUpdateContext: ({ id, contextMarkdown }) =>
    updateBrainstormSessionContext(id, contextMarkdown),
  brainstormResourceAdd: addBrainstormResource,
  brainstormResourceRemove: ({ id }) => {
    removeBrainstormResource(id)
    return { removed: true }
  },
  brainstormMessagesList: ({ sessionId }) => listBrainstormMessages(sessionId),
  // This key has to keep the form used in `brainstormSessionDelete`, otherwise deleting would no
  // longer find the turn. A second message in the same session takes the place of a turn that is
  // still running.
  brainstormSendMessage: (input, caller) =>
    answerTurn(`brainstorm:${input.sessionId}`, caller, options => sendBrainstormMessage(input, options)),
  brainstormDraftsList: ({ sessionId }) => listDrafts(sessionId),
  brainstormDraftUpdate: ({ id, patch }) => updateBrainstormDraft(id, patch),
  // The draft's id is all that is needed; the fixed reply follows only if dismissing did not
  // throw.
  brainstormDraftDismiss: ({ id }) => {
    dismissDraft(id)
    return { dismissed: true }
  },
  brainstormCreateMetadata: ({ jiraProjectKey }) => listCreatableIssueTypes(jiraProjectKey),
  brainstormCreateJiraTicketFromDraft: saving(createTicketFromDraft),
}

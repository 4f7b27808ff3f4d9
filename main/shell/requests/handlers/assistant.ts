/*
 * Answers the requests of the workspace's assistant: its conversations, their messages and the
 * turns that answer them. Each handler reads the active workspace itself or through the turn key,
 * so conversations and running turns are kept apart by workspace. Sending goes through
 * `answerTurn`, and cancelling has to arrive at the same key.
 */
import type { agentRequests } from '../../../../shared/assistant/assistant'
import { sendAgentMessage } from '../../../assistant/turns/sendAgentMessage'
import { cancelAgentTurn } from '../../../assistant/turns/turnRegistry'
import {
  createAgentConversation,
  deleteAgentConversation,
  listAgentConversations,
} from '../../../store/assistant/agentConversations'
import {
  clearAgentMessagesForWorkspace,
  listAgentMessagesForWorkspace,
} from '../../../store/assistant/agentMessages'
import { getActiveWorkspaceId } from '../../../store/workspaces/activeWorkspace'
import { answerTurn, turnRegistryKey } from '../answerTurn'
import type { Handlers } from '../handler'

export const agentHandlers: Handlers<typeof agentRequests> = {
  agentListMessages: ({ conversationId }) =>
    listAgentMessagesForWorkspace(getActiveWorkspaceId(), conversationId),
  agentClearMessages: ({ conversationId }) => {
    clearAgentMessagesForWorkspace(getActiveWorkspaceId(), conversationId)
    return { cleared: true }
  },
  // The key does not contain the conversation, so a message sent in one conversation replaces a
  // turn still running in another of the same workspace.
  agentSendMessage: (input, caller) =>
    answerTurn('workspace', caller, options => sendAgentMessage(input, options)),
  // The page sends the bare key. With the active workspace `a`, `workspace` becomes `a:workspace`,
  // the form under which `answerTurn` registered the turn.
  agentCancelTurn: ({ turnKey }) => ({ cancelled: cancelAgentTurn(turnRegistryKey(turnKey)) }),
  agentConversationsList: () => listAgentConversations(getActiveWorkspaceId()),
  agentConversationCreate: ({ title }) => createAgentConversation(getActiveWorkspaceId(), title),
  agentConversationDelete: ({ conversationId }) => {
    deleteAgentConversation(getActiveWorkspaceId(), conversationId)
    return { deleted: true }
  },
}

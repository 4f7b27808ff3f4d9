/*
 * Takes one question from the key check to the result that the chat shows. The system prompt and
 * the tools are built from the same resolved context, and `runTurn` then holds the talk with the
 * model. The caller's options go both to the wait for the key and to that run, so a stop works in
 * either. Failures are passed on to the caller.
 */
import type { AgentChatResult, AgentSendMessageInput } from '../../../shared/assistant/assistant'
import { touchAgentConversation } from '../../store/assistant/agentConversations'
import { appendAgentMessage } from '../../store/assistant/agentMessages'
import { getAgentContextNotes } from '../../store/assistant/contextNotes'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { resolveAgentContext } from '../context/agentContext'
import { buildAgentSystemPrompt } from '../context/agentSystemPrompt'
import { buildToolRegistry } from '../tools/toolRegistry'
import { workspaceTools } from '../tools/toolSets'
import { toChatResult } from './chatResult'
import { requireTurnKey } from './requireTurnKey'
import { runTurn } from './runTurn'
import type { TurnOptions } from './TurnTalk'

const NOTES_HEADING = '## Your working notes (persisted across turns)'

/** Answers a question to the workspace's assistant. The conversation keeps both, unless the question is `ephemeral`. */
export async function sendAgentMessage(
  { message, modelId, scope, history, userMessage, ...input }: AgentSendMessageInput,
  options?: TurnOptions,
): Promise<AgentChatResult> {
  // Comes before anything is stored, so a missing key or a stop at this point leaves no question
  // behind.
  const apiKey = await requireTurnKey(options)
  // Read once, so that the answer is stored beside its question even if another workspace becomes
  // active meanwhile.
  const workspaceId = getActiveWorkspaceId()
  const { conversationId, ephemeral, skipPersistUserMessage } = input
  // The question is stored before the model is asked and stays if the turn fails.
  if (!ephemeral) {
    if (!skipPersistUserMessage) appendAgentMessage(workspaceId, userMessage, conversationId)
    if (conversationId) touchAgentConversation(conversationId)
  }
  const context = resolveAgentContext(scope)
  // Read once per turn: notes that change during the run reach the system prompt with the next
  // question.
  const notes = getAgentContextNotes(workspaceId)
  const answer = await runTurn(
    {
      apiKey,
      modelId,
      message,
      history,
      registry: buildToolRegistry(workspaceTools, {
        context,
        provenance: `workspace:${conversationId ?? 'default'}`,
      }),
      systemPrompt: buildAgentSystemPrompt(context) + (notes && `\n\n${NOTES_HEADING}\n\n${notes}`),
      olderContext: 'Rely on your working notes for older context.',
    },
    options,
  )
  // An answer that isn't kept is read as a report, to which nothing belongs that was said on the way.
  if (ephemeral) return toChatResult({ ...answer, texts: answer.texts.slice(-1) })
  const result = toChatResult(answer)
  appendAgentMessage(workspaceId, result.message, conversationId)
  return result
}

/*
 * Runs one turn of a brainstorm from the question to the stored answer. The tools and the system
 * prompt are built from the same reading of the session, its resources and the ticket context, so
 * they agree on what the turn is about.
 */
import type { AgentChatResult } from '../../../shared/assistant/assistant'
import type { BrainstormSendMessageInput } from '../../../shared/assistant/brainstorm'
import { appendBrainstormMessage } from '../../store/assistant/brainstormMessages'
import { listBrainstormResources } from '../../store/assistant/brainstormResources'
import { requireBrainstormSession } from '../../store/assistant/brainstormSessions'
import { resolveAgentContext } from '../context/agentContext'
import { buildToolRegistry } from '../tools/toolRegistry'
import { brainstormTools } from '../tools/toolSets'
import { toChatResult } from '../turns/chatResult'
import { requireTurnKey } from '../turns/requireTurnKey'
import { runTurn } from '../turns/runTurn'
import type { TurnOptions } from '../turns/TurnTalk'
import { buildBrainstormSystemPrompt } from './brainstormSystemPrompt'

/** Answers a question within a brainstorm, whose session keeps both. */
export async function sendBrainstormMessage(
  { sessionId, message, modelId, history, userMessage }: BrainstormSendMessageInput,
  options?: TurnOptions,
): Promise<AgentChatResult> {
  // If this or the session lookup throws, the question has not been stored yet.
  const apiKey = await requireTurnKey(options)
  const session = requireBrainstormSession(sessionId)
  // Stored before the model is asked, so the question stays in the session even if the turn fails
  // or is stopped. The answer follows only when runTurn has succeeded.
  appendBrainstormMessage(sessionId, userMessage)
  const context = resolveAgentContext({ type: 'space' })
  const resources = listBrainstormResources(sessionId)
  const provenance = `brainstorm:${sessionId}`
  const { signal } = options ?? {}
  // The notes start as the very text that the prompt shows, which is what the model knows of them.
  const turn = { context, provenance, sessionId, notes: session.contextMarkdown, resources, signal }
  const answer = await runTurn(
    {
      apiKey,
      modelId,
      message,
      history,
      registry: buildToolRegistry(brainstormTools, turn),
      systemPrompt: buildBrainstormSystemPrompt(session, context, resources),
      olderContext: 'Rely on the working context for older findings.',
    },
    options,
  )
  const result = toChatResult(answer)
  appendBrainstormMessage(sessionId, result.message)
  return result
}

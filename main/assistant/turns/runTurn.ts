import type { AgentTurnProgress } from '../../../shared/assistant/assistant'
import type { ChatMessage, ChatResult, ToolCall } from '../../gateway/chat'
import { createOpenRouterChatCompletionStream } from '../../gateway/chatStream'
import { getCachedModelContextLength, isKnownWithoutTools } from '../../gateway/models'
import { executeRegisteredTool, type ToolRegistry } from '../tools/toolRegistry'
import { composeMessages, type Question } from './composeMessages'
import { makeRoom } from './makeRoom'
import { answerBudget, leavesRoom } from './tokens'
import { toolCallDetail } from './toolCallDetail'

const maxToolIterations = 6

const LIMIT_MESSAGE =
  'You have reached the tool-call limit for this message. Answer the original question now using only the information already gathered above. Note anything you could not verify.'
const WITHOUT_TOOLS =
  'You can not call tools in this conversation: answer from what is written here, and say what would have to be looked up.'

export interface TurnOptions {
  signal?: AbortSignal
  onProgress?: (progress: AgentTurnProgress) => void
}

export interface Turn extends Question {
  apiKey: string
  modelId: string
  registry: ToolRegistry
}

export interface Answer {
  content: string
  /** Repeats included, in the order of the calls. */
  toolCallsUsed: string[]
  truncated?: true
  iterationLimitReached?: true
}

/** One question, answered after as many rounds of tool calls as the model needs, up to a limit. */
export async function runTurn(turn: Turn, options: TurnOptions = {}): Promise<Answer> {
  const { signal } = options
  try {
    return await answer(turn, options)
  } catch (error) {
    // Cancelling makes all that is running fail, each in its own words.
    throwIfCancelled(signal)
    throw error
  }
}

async function answer(turn: Turn, { signal, onProgress }: TurnOptions): Promise<Answer> {
  const { apiKey, modelId, registry } = turn
  const { messages, tools: offered, contextLength } = beginTalk(turn)
  const question = messages.length - 1
  const toolCallsUsed: string[] = []
  let content = ''
  let finishReason: string | undefined

  async function ask(tools: typeof offered): Promise<ChatResult['message']> {
    const prompt = { messages, tools }
    makeRoom(messages, question, () => leavesRoom(prompt, contextLength))
    const request = {
      model: modelId,
      messages,
      ...(tools.length && { tools }),
      maxTokens: answerBudget(prompt, contextLength),
    }
    const onToken = (text: string) => onProgress?.({ kind: 'token', text })
    const reply = await createOpenRouterChatCompletionStream(apiKey, request, { onToken }, signal)
    finishReason = reply.finishReason ?? finishReason
    content = reply.message.content?.trim() || content
    return reply.message
  }
  const result = (): Answer => ({
    content,
    toolCallsUsed,
    ...(finishReason === 'length' && { truncated: true }),
  })

  for (let iteration = 0; iteration < maxToolIterations; iteration++) {
    throwIfCancelled(signal)
    const message = iteration ? 'Working with tool results…' : 'Thinking…'
    onProgress?.({ kind: 'status', message })
    finishReason = undefined
    const reply = await ask(offered)
    if (!reply.tool_calls?.length) {
      if (!content) throw new Error('The assistant returned an empty response.')
      return result()
    }
    throwIfCancelled(signal)
    messages.push(reply)
    const calls = reply.tool_calls.map(call => {
      const { name, arguments: rawArguments } = call.function
      onProgress?.({ kind: 'tool', toolName: name, detail: toolCallDetail(rawArguments) })
      return runTool(registry, call)
    })
    messages.push(...(await orCancelled(Promise.all(calls), signal)))
    toolCallsUsed.push(...reply.tool_calls.map(call => call.function.name))
  }

  throwIfCancelled(signal)
  messages.push({ role: 'user', content: LIMIT_MESSAGE })
  await ask([])
  if (!content) throw new Error('The assistant exceeded the maximum number of tool calls for one message.')
  return { ...result(), iterationLimitReached: true }
}

/** A model that has no tools, or no room for them beside the question, is told so. */
function beginTalk({ modelId, registry, ...question }: Turn) {
  const contextLength = getCachedModelContextLength(modelId)
  const tools = registry.definitions
  const shortest = composeMessages({ ...question, history: [] }, tools, contextLength)
  if (!isKnownWithoutTools(modelId) && leavesRoom({ messages: shortest, tools }, contextLength))
    return { contextLength, tools, messages: composeMessages(question, tools, contextLength) }
  const systemPrompt = `${question.systemPrompt}\n\n${WITHOUT_TOOLS}`
  const messages = composeMessages({ ...question, systemPrompt }, [], contextLength)
  return { contextLength, tools: [], messages }
}

async function runTool(registry: ToolRegistry, call: ToolCall): Promise<ChatMessage> {
  return { role: 'tool', tool_call_id: call.id, content: await executeRegisteredTool(registry, call) }
}

function throwIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new Error('Turn cancelled.')
}

/** "Stop" doesn't wait for a tool that is slow; what it still finds is dropped. */
function orCancelled<Result>(work: Promise<Result>, signal: AbortSignal | undefined): Promise<Result> {
  return new Promise((resolve, reject) => {
    signal?.addEventListener('abort', reject, { once: true })
    work.then(resolve, reject)
  })
}

import type { AgentTurnProgress } from '../../../shared/assistant/assistant'
import type { AssistantMessage, ChatMessage, ChatResult, ToolDefinition } from '../../gateway/chat'
import { createOpenRouterChatCompletionStream } from '../../gateway/chatStream'
import { getCachedModelContextLength, isKnownWithoutTools } from '../../gateway/models'
import { failedWith } from '../../http/errors'
import { composeMessages, type Question } from './composeMessages'
import { makeRoom } from './makeRoom'
import { answerBudget, leavesRoom, widerBudget } from './tokens'

const WITHOUT_TOOLS =
  'You can not call tools in this conversation: answer from what is written here, and say what would have to be looked up.'

export interface TurnOptions {
  signal?: AbortSignal
  onProgress?: (progress: AgentTurnProgress) => void
}

interface Asked extends Question {
  apiKey: string
  modelId: string
}

/** Some models think until nothing is left for the answer, and some have nothing to say now and then. */
const isEmpty = ({ message }: ChatResult) => !message.content?.trim() && !message.tool_calls

const withoutThoughts = (message: ChatMessage): ChatMessage =>
  message.role === 'assistant' ? { ...message, reasoning_details: undefined } : message

/** What is said with the model from a question to its answer. */
export class TurnTalk {
  readonly messages: ChatMessage[]
  /** What the model has written so far, in each of its replies. */
  readonly texts: string[] = []
  /** Of the last reply that had one. */
  finishReason?: string
  private readonly tools: ToolDefinition[]
  private readonly question: number
  private hasSpoken = false
  private isShortened = false
  private doing?: AgentTurnProgress

  /** A model that has no tools, or no room for them beside the question, is told so. */
  constructor(
    private readonly asked: Asked,
    tools: ToolDefinition[],
    private readonly options: TurnOptions,
  ) {
    const { modelId, systemPrompt } = asked
    const contextLength = getCachedModelContextLength(modelId)
    const shortest = composeMessages({ ...asked, history: [] }, tools, contextLength)
    const hasTools = !isKnownWithoutTools(modelId) && leavesRoom({ messages: shortest, tools }, contextLength)
    this.tools = hasTools ? tools : []
    const prompt = hasTools ? systemPrompt : `${systemPrompt}\n\n${WITHOUT_TOOLS}`
    this.messages = composeMessages({ ...asked, systemPrompt: prompt }, this.tools, contextLength)
    this.question = this.messages.length - 1
  }

  /** Says what the assistant is doing. */
  tell(doing: AgentTurnProgress): void {
    this.doing = doing
    this.options.onProgress?.(doing)
  }

  async ask(tools = this.tools, toolChoice?: 'none'): Promise<AssistantMessage> {
    const { messages, options } = this
    const { apiKey, modelId: model } = this.asked
    const contextLength = getCachedModelContextLength(model)
    const prompt = { messages, tools }
    if (makeRoom(messages, this.question, () => leavesRoom(prompt, contextLength))) this.isShortened = true
    const offered = tools.length ? { tools, toolChoice } : {}
    const maxTokens = answerBudget(prompt, contextLength)
    this.hasSpoken = false
    let sent = messages
    const send = (maxTokens: number) =>
      createOpenRouterChatCompletionStream(
        apiKey,
        { model, messages: sent, maxTokens, ...offered },
        { onToken: text => this.hear(text), onBusy: waitMs => this.wait(waitMs) },
        options.signal,
      )
    let reply = await send(maxTokens).catch(error => {
      if (!this.isShortened || this.hasSpoken || !failedWith(error, 400)) throw error
      // Some makers take a model's thoughts back only in the very talk in which it had them. Others always want them.
      sent = messages.map(withoutThoughts)
      return send(maxTokens)
    })
    if (isEmpty(reply) && (reply.finishReason === 'length' || !this.texts.length))
      reply = await send(widerBudget(maxTokens, prompt, contextLength))
    const { message, finishReason } = reply
    this.finishReason = finishReason ?? this.finishReason
    const text = message.content?.trim()
    if (text) this.texts.push(text)
    return message
  }

  /** Some makers refuse a talk with tool calls when no tools come with it, and some the wish that none are used. */
  async askForWords(): Promise<void> {
    const ways = [() => this.ask([]), () => this.ask(this.tools, 'none'), () => this.ask()]
    for (const way of ways)
      try {
        await way()
        return
      } catch (error) {
        const isRefused = failedWith(error, 400, 404) && !this.hasSpoken && this.tools.length
        if (!isRefused || way === ways.at(-1)) throw error
      }
  }

  private hear(text: string): void {
    this.hasSpoken = true
    this.options.onProgress?.({ kind: 'token', text })
  }

  private wait(waitMs?: number): void {
    const seconds = Math.max(1, Math.ceil((waitMs ?? 0) / 1000))
    const message = `OpenRouter is busy, asking again in ${seconds} s`
    const progress = waitMs === undefined ? this.doing : { kind: 'status' as const, message }
    if (progress) this.options.onProgress?.(progress)
  }
}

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
  /** The latest reason that a reply gave for its end: "length" says that it reached its limit. */
  finishReason?: string
  private readonly tools: ToolDefinition[]
  /** The place of the user's question among the messages. */
  private readonly question: number
  /** Whether the user has read something of the reply that is under way. */
  private hasSpoken = false
  /** Whether messages were shortened that the model had read before. */
  private isShortened = false
  /** False once the model's maker has refused its earlier thoughts and answered without them. */
  private takesThoughts = true
  /** What the user was last told. */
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

  /** Tells the user what the assistant is doing. */
  tell(doing: AgentTurnProgress): void {
    this.doing = doing
    this.options.onProgress?.(doing)
  }

  /** Gives the model's next reply, after making room for it. An empty one is asked for once more. */
  async ask(tools = this.tools, toolChoice?: 'none'): Promise<AssistantMessage> {
    const { messages, options } = this
    const { apiKey, modelId: model } = this.asked
    const contextLength = getCachedModelContextLength(model)
    const prompt = { messages, tools }
    if (makeRoom(messages, this.question, () => leavesRoom(prompt, contextLength))) this.isShortened = true
    const offered = tools.length ? { tools, toolChoice } : {}
    const maxTokens = answerBudget(prompt, contextLength)
    this.hasSpoken = false
    const send = (longest: number, hasThoughts = this.takesThoughts) =>
      createOpenRouterChatCompletionStream(
        apiKey,
        {
          model,
          messages: hasThoughts ? messages : messages.map(withoutThoughts),
          maxTokens: longest,
          ...offered,
        },
        { onToken: text => this.hear(text), onBusy: waitMs => this.wait(waitMs) },
        options.signal,
      )
    let reply = await send(maxTokens).catch(async error => {
      const mayRefuseThoughts = this.isShortened && this.takesThoughts
      if (!mayRefuseThoughts || this.hasSpoken || !failedWith(error, 400)) throw error
      // Some makers take a model's thoughts back only in the very talk in which it had them. Others always want them.
      const answer = await send(maxTokens, false).catch(secondError => {
        // A maker that always wants the thoughts refuses this try for their lack. Its first refusal says what was wrong.
        throw failedWith(secondError, 400) ? error : secondError
      })
      this.takesThoughts = false
      return answer
    })
    if (isEmpty(reply) && (reply.finishReason === 'length' || !this.texts.length))
      reply = await send(widerBudget(maxTokens, prompt, contextLength))
    const { message, finishReason } = reply
    this.finishReason = finishReason ?? this.finishReason
    const text = message.content?.trim()
    if (text) this.texts.push(text)
    return message
  }

  /**
   * Asks for an answer without further tool calls. Some makers refuse a talk with tool calls when no tools come with
   * it, and some refuse the wish that none are used.
   */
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

  /** Tells the user how long the gateway asks to wait, and after that again what the assistant is doing. */
  private wait(waitMs?: number): void {
    if (waitMs === undefined) {
      if (this.doing) this.options.onProgress?.(this.doing)
      return
    }
    const seconds = Math.max(1, Math.ceil(waitMs / 1000))
    const message = `OpenRouter is busy, asking again in ${seconds} s`
    this.options.onProgress?.({ kind: 'status', message })
  }
}

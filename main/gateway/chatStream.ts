/*
 * Asks for a chat completion as a stream of events and folds the pieces into one `ChatResult`, as
 * the unstreamed call gives it. `withinCredits` hands `ask` a token limit, `postToOpenRouter`
 * sends the request, and `readAnswer` collects text, tool calls and reasoning afresh for each
 * response. Only `delivered` outlives a single response: it bars a repeat once text went out.
 */
import type { RetryOptions } from '../http/retryProviderRequest'
import { type ChatRequest, type ChatResult, chatBody } from './chat'
import { AnswerFiltered, brokenOff, parseBody, refuseErrorBody } from './gatewayReply'
import { postToOpenRouter } from './postToOpenRouter'
import { readLines } from './readLines'
import { addReasoning, type ReasoningDetail } from './reasoning'
import { type ToolCallPiece, ToolCallPieces } from './toolCallPieces'
import { withinCredits } from './withinCredits'

interface ChatEvent {
  choices?: {
    delta?: {
      content?: string | null
      /** What a model says that won't answer. */
      refusal?: string | null
      tool_calls?: ToolCallPiece[]
      reasoning_details?: ReasoningDetail[]
    }
    finish_reason?: string | null
  }[]
}

export interface StreamCallbacks extends Pick<RetryOptions, 'onBusy'> {
  /** Receives the answer piece by piece. */
  onToken?: (text: string) => void
}

/** Gives one whole answer, whose text is passed on as it arrives. */
export async function createOpenRouterChatCompletionStream(
  apiKey: string,
  request: ChatRequest,
  { onToken, onBusy }: StreamCallbacks = {},
  signal?: AbortSignal,
): Promise<ChatResult> {
  let delivered = false
  const deliver = (text: string) => {
    delivered = true
    onToken?.(text)
  }
  // A function, since the flag may change while a response is being read; a value taken here would
  // stay true.
  const mayRepeat = () => !delivered
  const ask = (maxTokens: number | undefined) =>
    postToOpenRouter<ChatResult>(apiKey, {
      path: '/chat/completions',
      body: { ...chatBody({ ...request, maxTokens }), stream: true },
      pauseMs: 300_000,
      signal,
      onBusy,
      stream: { read: body => readAnswer(body, deliver), mayRepeat },
    })
  return withinCredits(request.maxTokens, ask, mayRepeat)
}

async function readAnswer(
  body: AsyncIterable<Uint8Array>,
  deliver: (text: string) => void,
): Promise<ChatResult> {
  let content = ''
  let finishReason: string | undefined
  let isWhole = false
  const toolCalls = new ToolCallPieces()
  const reasoning: ReasoningDetail[] = []
  for await (const line of readLines(body)) {
    // The gateway keeps the connection open with comments, which begin with a colon.
    if (!line.startsWith('data:')) continue
    const payload = line.slice('data:'.length).trim()
    isWhole ||= payload === '[DONE]'
    // `[DONE]` is no JSON, so it parses to nothing and the loop goes on at the missing choice.
    const event = parseBody(payload) as ChatEvent | undefined
    refuseErrorBody(event)
    const choice = event?.choices?.[0]
    if (!choice) continue
    // A later event may carry no reason, which must not erase the one already known.
    finishReason = choice.finish_reason || finishReason
    const { refusal, tool_calls, reasoning_details } = choice.delta ?? {}
    const text = choice.delta?.content || refusal
    if (text) {
      content += text
      deliver(text)
    }
    // Pieces without an index go by their place in this event: two of them count as calls 0 and 1.
    for (const [place, piece] of tool_calls?.entries() ?? []) toolCalls.add(piece, place)
    for (const piece of reasoning_details ?? []) addReasoning(reasoning, piece)
  }
  // A stream that stops with neither `[DONE]` nor a reason was cut off, so its partial text must
  // not pass for an answer.
  if (finishReason === 'error' || !(isWhole || finishReason)) throw brokenOff()
  const tool_calls = toolCalls.whole()
  // An answer cut by the filter after some text is still returned, and `finishReason` tells the
  // caller.
  if (finishReason === 'content_filter' && !content && !tool_calls.length) throw new AnswerFiltered()
  return {
    message: {
      role: 'assistant',
      content: content || null,
      ...(tool_calls.length && { tool_calls }),
      ...(reasoning.length && { reasoning_details: reasoning }),
    },
    finishReason,
  }
}

import type { Matcher, Reaction } from '../support/site/interceptions'
import type { GatewayModel } from './models'

export interface AskedRequest {
  method: string
  path: string
  query: Record<string, string>
  body: Record<string, unknown>
}

export interface ChatBody {
  model: string
  messages: {
    role: 'system' | 'user' | 'assistant' | 'tool'
    content: string | null | { type: string; text?: string; input_audio?: { data: string; format: string } }[]
    tool_calls?: { id: string; function: { name: string; arguments: string } }[]
    tool_call_id?: string
  }[]
  tools?: { function: { name: string } }[]
  max_tokens?: number
  stream?: boolean
}

export interface Spoken {
  text?: string
  toolCalls?: { name: string; arguments: object }[]
}

/** What the models say to a request, or nothing when it is about something else. */
export type Script = (asked: ChatBody) => Spoken | string | undefined

export interface Gateway {
  /** With its path, as the application's setting has it. */
  url: string
  apiKey: string
  models: GatewayModel[]
  /** The first that has an answer gives it. */
  scripts: Script[]
  /** How a stream arrives: at once, a byte at a time, or a word at a time at the speed of speech. */
  pace: 'whole' | 'bytes' | 'words'
  /** The longest answer that the credits pay for. */
  affordableTokens: number
  /** Texts that moderation turns away. */
  moderated?: RegExp
  /** Every request so far, in the order of arrival. */
  requests: AskedRequest[]
  asked(matcher: Matcher<AskedRequest>): AskedRequest[]
  /** Answers matching requests in another way, the next `times` of them. Returns how to take it back. */
  on(matcher: Matcher<AskedRequest>, reaction: Reaction<AskedRequest>, times?: number): () => void
  /** Keeps matching requests waiting. `arrived` settles with the first. */
  hold(matcher: Matcher<AskedRequest>): { arrived: Promise<AskedRequest>; release(): void }
  stop(): Promise<void>
}

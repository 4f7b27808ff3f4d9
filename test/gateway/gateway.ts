import type * as site from '../support/site/interceptions'
import type { ServedSite } from '../support/site/serveSite'
import type { GatewayModel } from './models'

export interface AskedRequest extends site.AskedRequest {
  body: Record<string, unknown>
}

export interface ChatBody {
  model: string
  messages: {
    role: 'system' | 'user' | 'assistant' | 'tool'
    content: string | null | { type: string; text?: string; input_audio?: { data: string; format: string } }[]
    tool_calls?: { id: string; function: { name: string; arguments: string } }[]
    tool_call_id?: string
    reasoning_details?: object[]
  }[]
  tools?: { function: { name: string } }[]
  tool_choice?: 'auto' | 'none'
  max_tokens?: number
  stream?: boolean
}

export interface Spoken {
  text?: string
  /** The text says that the model won't answer: it comes in a place of its own. */
  isRefusal?: true
  /** Arguments that are given as a text are sent as they stand, even if they are no JSON. */
  toolCalls?: { name: string; arguments: object | string }[]
}

/** What the models say to a request, or nothing when it is about something else. */
export type Script = (asked: ChatBody) => Spoken | string | undefined

export interface Gateway extends ServedSite<AskedRequest> {
  /** The gateway's address with its path, as the application's setting has it. */
  url: string
  apiKey: string
  models: GatewayModel[]
  /** The first script that has an answer gives it. */
  scripts: Script[]
  /** How a stream arrives: at once, a byte at a time, or a word at a time at the speed of speech. */
  pace: 'whole' | 'bytes' | 'words'
  /** The longest answer that the credits pay for. */
  affordableTokens: number
  /** Texts that moderation turns away. */
  moderated?: RegExp
}

import type { AgentScope } from '../../../shared/assistant/assistant'
import type { AssistantQuestion } from '../../model/AssistantQuestion'

/** A question to the assistant that comes from another screen. */
export interface AgentAskRequest extends Partial<AssistantQuestion> {
  /** Sends the prompt at once. Otherwise it is put into the composer. */
  send?: boolean
  scope?: AgentScope
  scopeLabel?: string
  focusTicketKey?: string
  nonce: number
}

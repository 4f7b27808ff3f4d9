import type { AgentScope } from '../../../shared/assistant/assistant'
import type { AssistantQuestion } from '../../model/AssistantQuestion'

/** What another screen has to ask. */
export interface AgentAskRequest extends Partial<AssistantQuestion> {
  /** Sends the prompt at once; otherwise it waits in the input box. */
  send?: boolean
  scope?: AgentScope
  scopeLabel?: string
  focusTicketKey?: string
  nonce: number
}

import type { AgentScope } from '../../../shared/assistant/assistant'

/** What another screen has to ask. */
export interface AgentAskRequest {
  prompt?: string
  /** Sends the prompt at once; otherwise it waits in the input box. */
  send?: boolean
  scope?: AgentScope
  scopeLabel?: string
  focusTicketKey?: string
  nonce: number
}

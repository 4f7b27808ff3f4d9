import type { BrainstormResource } from '../../../shared/brainstorm'
import type { ToolTurn } from '../tools/tool'

/** What the tools of a brainstorm go by. What is attached while a turn runs comes with the next one. */
export interface BrainstormTurn extends ToolTurn {
  sessionId: string
  resources: readonly BrainstormResource[]
}

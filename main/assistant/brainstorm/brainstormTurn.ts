import type { BrainstormResource } from '../../../shared/assistant/brainstorm'
import type { ToolTurn } from '../tools/tool'

/** What the tools of a brainstorm know. Resources that are attached while a turn runs come with the next one. */
export interface BrainstormTurn extends ToolTurn {
  sessionId: string
  /** The session's notes as the model knows them. */
  notes: string
  resources: readonly BrainstormResource[]
  /** Aborted when somebody stops the turn, while a tool may still be at work. */
  signal?: AbortSignal
}

/*
 * Runs a brainstorm tool by name as a model's call would, through the real registry. The scope
 * becomes a context, which goes into a made-up turn with empty notes.
 */
import type { AgentScope } from '../../../shared/assistant/assistant'
import type { BrainstormResource } from '../../../shared/assistant/brainstorm'
import { resolveAgentContext } from '../context/agentContext'
import { buildToolRegistry, executeRegisteredTool } from './toolRegistry'
import { brainstormTools } from './toolSets'

/** For tests: what a model gets to read for this call. */
export async function callTool(
  name: string,
  input: object,
  {
    scope = { type: 'space' },
    resources = [],
  }: { scope?: AgentScope; resources?: BrainstormResource[] } = {},
) {
  const context = resolveAgentContext(scope)
  const turn = { context, provenance: 'brainstorm:s', sessionId: 's', notes: '', resources }
  const call = { id: 'call', type: 'function', function: { name, arguments: JSON.stringify(input) } } as const
  // The answer comes back as JSON text, so fields that a tool left undefined are absent here.
  return JSON.parse(await executeRegisteredTool(buildToolRegistry(brainstormTools, turn), call))
}

import type { ToolCall, ToolDefinition } from '../../gateway/chat'
import type { Tool } from './tool'

/** The tools of one turn, bound to what the turn is about. */
export interface ToolRegistry {
  definitions: ToolDefinition[]
  /** How to run each tool, by the tool's name. */
  run: Map<string, (rawArguments: string) => Promise<string>>
}

export function buildToolRegistry<Turn>(tools: readonly Tool<Turn>[], turn: Turn): ToolRegistry {
  const run: ToolRegistry['run'] = new Map()
  for (const tool of tools) {
    const { name } = tool.definition.function
    if (run.has(name)) throw new Error(`Duplicate tool registration: ${name}`)
    run.set(name, rawArguments => tool.run(rawArguments, turn))
  }
  return { definitions: tools.map(({ definition }) => definition), run }
}

/** Never fails: the model reads what went wrong, and may try again. */
export async function executeRegisteredTool(registry: ToolRegistry, call: ToolCall): Promise<string> {
  const { name, arguments: rawArguments } = call.function
  try {
    const run = registry.run.get(name)
    if (!run) throw new Error(`Unknown tool: ${name}`)
    return await run(rawArguments)
  } catch (error) {
    const message = error instanceof Error && error.message
    return JSON.stringify({ error: message || 'Tool execution failed.' })
  }
}

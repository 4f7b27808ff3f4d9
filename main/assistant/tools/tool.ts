import type { ToolDefinition } from '../../gateway/chat'
import type { AgentContext } from '../context/agentContext'
import type { Parameter } from './parameters'

/** What every tool of a turn knows. */
export interface ToolTurn {
  context: AgentContext
  /** Kept with each proposal, to say which conversation it comes from. */
  provenance: string
}

export interface Tool<Turn = ToolTurn> {
  definition: ToolDefinition
  /** Takes the arguments as the model wrote them, and answers with JSON. */
  run(rawArguments: string, turn: Turn): Promise<string>
}

type Inputs<Parameters extends Record<string, Parameter>> = {
  [Name in keyof Parameters]: Parameters[Name] extends Parameter<infer Value> ? Value : never
}

interface ToolDescription<Parameters extends Record<string, Parameter>, Turn> {
  /** At least two words, joined by underscores: the page shows such a name as a tool's wherever a text has it. */
  name: string
  description: string
  parameters: Parameters
  /** The model reads what this throws. */
  run(input: Inputs<Parameters>, turn: Turn): unknown
}

export function defineTool<Parameters extends Record<string, Parameter>, Turn = ToolTurn>({
  name,
  description,
  parameters,
  run,
}: ToolDescription<Parameters, Turn>): Tool<Turn> {
  const entries = Object.entries(parameters)
  const required = entries.filter(([, parameter]) => parameter.required).map(([key]) => key)
  return {
    definition: {
      type: 'function',
      function: {
        name,
        description,
        parameters: {
          type: 'object',
          properties: Object.fromEntries(entries.map(([key, { schema }]) => [key, schema])),
          ...(required.length && { required }),
          additionalProperties: false,
        },
      },
    },
    async run(rawArguments, turn) {
      const given = parseToolArguments(rawArguments)
      const input = Object.fromEntries(entries.map(([key, { read }]) => [key, read(given[key])]))
      return JSON.stringify(await run(input as Inputs<Parameters>, turn))
    },
  }
}

/** Some models write the arguments as a JSON text within a JSON text. */
function parseToolArguments(text: string): Record<string, unknown> {
  if (!text.trim()) return {}
  try {
    const written: unknown = JSON.parse(text)
    return Object(typeof written === 'string' ? JSON.parse(written || '{}') : written)
  } catch {
    throw new Error('Tool arguments were not valid JSON.')
  }
}

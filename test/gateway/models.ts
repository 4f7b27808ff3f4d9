import { answersWithinADay, type MakerRule } from './makerRules'

export interface GatewayModel {
  id: string
  name: string
  context_length: number
  architecture: { input_modalities: string[]; output_modalities: string[] }
  supported_parameters: string[]
  /** The longest answer that it gives; as long as its memory allows when absent. */
  top_provider?: { max_completion_tokens: number | null }
  /** What it thinks before its first word. */
  thinkingTokens?: number
  /** Says a tool's name again with every piece of the call. */
  repeatsToolNames?: true
  /** Signs its thoughts, and wants them back with the calls that came of them, unless that is optional. */
  signsThoughts?: true | 'optional'
  /** Sends its calls one after the other under the same index. */
  countsNoCalls?: true
  /** Gives its calls no ids. */
  namesNoCalls?: true
  /** What its maker refuses. */
  refuses?: MakerRule[]
}

const text = { input_modalities: ['text'], output_modalities: ['text'] }
const parameters = ['max_tokens', 'temperature', 'tools', 'tool_choice']

/** One model of each kind that the application has to get along with. */
export const gatewayModels = (): GatewayModel[] => [
  {
    id: 'demo/steady',
    name: 'Demo: All-rounder',
    context_length: 200_000,
    architecture: text,
    supported_parameters: parameters,
  },
  {
    id: 'demo/thinker',
    name: 'Demo: Thinks first',
    context_length: 200_000,
    architecture: text,
    supported_parameters: [...parameters, 'reasoning'],
    thinkingTokens: 1_000,
    repeatsToolNames: true,
  },
  {
    id: 'demo/brief',
    name: 'Demo: Short memory',
    context_length: 4_096,
    architecture: text,
    supported_parameters: parameters,
  },
  {
    id: 'demo/plain',
    name: 'Demo: Without tools',
    context_length: 32_000,
    architecture: text,
    supported_parameters: ['max_tokens'],
  },
  {
    id: 'demo/listener',
    name: 'Demo: Understands speech',
    context_length: 128_000,
    architecture: { input_modalities: ['text', 'audio'], output_modalities: ['text'] },
    supported_parameters: parameters,
  },
  {
    id: 'demo/listener:batch',
    name: 'Demo: Answers tomorrow',
    context_length: 128_000,
    architecture: { input_modalities: ['text', 'audio'], output_modalities: ['text'] },
    supported_parameters: parameters,
    refuses: [answersWithinADay],
  },
  {
    id: '~demo/steady-latest',
    name: 'Demo Steady Latest',
    context_length: 200_000,
    architecture: text,
    supported_parameters: parameters,
  },
  {
    id: 'demo/painter',
    name: 'Demo: Paints',
    context_length: 8_000,
    architecture: { input_modalities: ['text'], output_modalities: ['image'] },
    supported_parameters: [],
  },
]

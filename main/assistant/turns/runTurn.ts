import type { AssistantMessage } from '../../gateway/chat'
import { learnAboutModels } from '../../gateway/models'
import { getActiveWorkspaceId } from '../../store/workspaces/activeWorkspace'
import { keepFirstModel } from '../../store/workspaces/preferences'
import { executeRegisteredTool, type ToolRegistry } from '../tools/toolRegistry'
import type { Question } from './composeMessages'
import { orCancelled, throwIfCancelled } from './orCancelled'
import { type TurnOptions, TurnTalk } from './TurnTalk'
import { toolCallDetail } from './toolCallDetail'
import { asSentBack, isCutOff, withToolNames } from './toolCalls'

const maxToolIterations = 6

/** Stands between a tool and the user: some makers refuse a talk in which a person speaks right after a tool. */
const NO_MORE_CALLS: AssistantMessage = { role: 'assistant', content: 'I have looked up all that I may.' }
const LIMIT_MESSAGE =
  'You have reached the tool-call limit for this message. Answer the original question now using only the information already gathered above. Note anything you could not verify.'
const CUT_OFF = JSON.stringify({
  error:
    'This call was cut off: your reply reached its length limit before the arguments were complete. Call again with a shorter text, or spread it over several calls.',
})

export interface Turn extends Question {
  apiKey: string
  modelId: string
  registry: ToolRegistry
}

export interface Answer {
  /** What the model wrote between its look-ups, and at the end. */
  texts: string[]
  /** The names of the tools in the order of their calls, repeats included. */
  toolCallsUsed: string[]
  truncated?: true
  iterationLimitReached?: true
}

/** One question, answered after as many rounds of tool calls as the model needs, up to a limit. */
export async function runTurn(turn: Turn, options: TurnOptions = {}): Promise<Answer> {
  const { signal } = options
  try {
    return await answer(turn, options)
  } catch (error) {
    // Cancelling makes all that is running fail, each in its own words.
    throwIfCancelled(signal)
    throw error
  }
}

async function answer({ registry, ...asked }: Turn, options: TurnOptions): Promise<Answer> {
  const { signal } = options
  await learnAboutModels(asked.apiKey, signal)
  throwIfCancelled(signal)
  keepFirstModel(getActiveWorkspaceId(), asked.modelId)
  const talk = new TurnTalk(asked, registry.definitions, options)
  const { messages, texts } = talk
  const toolCallsUsed: string[] = []
  const result = (): Answer => ({
    texts,
    toolCallsUsed,
    ...(talk.finishReason === 'length' && { truncated: true }),
  })

  for (let iteration = 0; iteration < maxToolIterations; iteration++) {
    throwIfCancelled(signal)
    talk.tell({ kind: 'status', message: iteration ? 'Working with tool results…' : 'Thinking…' })
    talk.finishReason = undefined
    const reply = await talk.ask()
    const toolCalls = withToolNames(reply.tool_calls ?? [], registry.run)
    if (!toolCalls.length) {
      if (!texts.length) throw new Error('The assistant returned an empty response.')
      return result()
    }
    throwIfCancelled(signal)
    messages.push(asSentBack({ ...reply, tool_calls: toolCalls }))
    const calls = toolCalls.map((call, place) => {
      const { name, arguments: rawArguments } = call.function
      talk.tell({ kind: 'tool', toolName: name, detail: toolCallDetail(rawArguments) })
      const isLast = place === toolCalls.length - 1
      if (talk.finishReason === 'length' && isCutOff(call, isLast)) return CUT_OFF
      return executeRegisteredTool(registry, call)
    })
    const results = await orCancelled(Promise.all(calls), signal)
    for (const [place, { id, function: called }] of toolCalls.entries()) {
      messages.push({ role: 'tool', tool_call_id: id, content: results[place]! })
      toolCallsUsed.push(called.name)
    }
  }

  throwIfCancelled(signal)
  messages.push(NO_MORE_CALLS, { role: 'user', content: LIMIT_MESSAGE })
  await talk.askForWords()
  if (!texts.length)
    throw new Error('The assistant exceeded the maximum number of tool calls for one message.')
  return { ...result(), iterationLimitReached: true }
}

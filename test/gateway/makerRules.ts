/*
 * Each rule looks through the whole conversation, not just its last message, and throws a refusal
 * or returns nothing. Called one after another, as findModel does with a model's refuses, the
 * first broken rule decides the answer. The rules keep no state, except the one that
 * wantsThoughtsInTheirTalk makes, which remembers earlier requests.
 */
import type { ChatBody } from './gateway'
import { gatewayRefusal, makerRefusal } from './gatewayRefusal'

/** Refuses what a model's maker refuses, in the maker's words. */
export type MakerRule = (asked: ChatBody) => void

const callsIn = ({ messages }: ChatBody) => messages.flatMap(({ tool_calls = [] }) => tool_calls)

/**
 * The brace is asked for as well because lists, numbers and null are valid JSON too: "[1]" parses,
 * but is refused.
 */
export const wantsObjects: MakerRule = asked => {
  for (const call of callsIn(asked))
    if (!/^\s*\{/.test(call.function.arguments) || !isJson(call.function.arguments))
      throw makerRefusal(400, 'Anthropic', 'tool_use.input: Input should be a valid dictionary')
}

/**
 * A dot is enough to be refused: "read_file" passes, "file.read" doesn't.
 */
export const wantsPlainNames: MakerRule = asked => {
  if (callsIn(asked).some(call => !/^[\w-]{1,64}$/.test(call.function.name)))
    throw makerRefusal(
      400,
      'OpenAI',
      "Invalid 'messages[2].tool_calls[0].function.name': string does not match pattern.",
    )
}

/**
 * Calls made earlier in the talk count, so tools must be sent along even when no new call is
 * wanted.
 */
export const wantsToolsWithCalls: MakerRule = asked => {
  if (callsIn(asked).length && !asked.tools)
    throw makerRefusal(400, 'Amazon Bedrock', 'The toolConfig field must be defined when using toolUse.')
}

/** Takes thoughts back only when all that was said before them is as it was. */
export function wantsThoughtsInTheirTalk(): MakerRule {
  // Belongs to one made rule: models that share the rule share the talks, and a newly made one
  // knows none.
  const talks = new Set<string>()
  const tell = (messages: ChatBody['messages']) =>
    JSON.stringify(messages, (key, value) => (key === 'reasoning_details' ? undefined : value))
  return ({ messages }) => {
    // Thoughts in the third message need an earlier request that consisted of just the first two.
    // The thoughts themselves are left out of the comparison.
    const isForeign = messages.some(
      ({ reasoning_details }, place) => reasoning_details && !talks.has(tell(messages.slice(0, place))),
    )
    if (isForeign) throw makerRefusal(400, 'Anthropic', 'Invalid `signature` in `thinking` block')
    // Comes after the check, so a refused talk isn't remembered.
    talks.add(tell(messages))
  }
}

/** For models that only take requests in batches, whose ids end in ":batch". */
export const answersWithinADay: MakerRule = ({ model }) => {
  throw gatewayRefusal(400, `${model} takes requests in batches only.`)
}

/** Nobody who runs the model lets it be told to use no tools. */
export const knowsNoChoice: MakerRule = ({ tool_choice }) => {
  if (tool_choice === 'none')
    throw gatewayRefusal(404, "No endpoints found that support the provided 'tool_choice' value.")
}

/**
 * A talk of nothing but system messages is refused too.
 */
export const wantsPersonFirst: MakerRule = ({ messages }) => {
  if (messages.find(({ role }) => role !== 'system')?.role !== 'user')
    throw makerRefusal(400, 'Mistral', 'Expected the first message after the system to be from the user.')
}

/**
 * Tool results may follow one another, and one between two assistant messages separates them.
 */
export const wantsTurns: MakerRule = ({ messages }) => {
  if (messages.some(({ role }, place) => role !== 'tool' && role === messages[place - 1]?.role))
    throw makerRefusal(
      400,
      'DeepInfra',
      'Conversation roles must alternate user/assistant/user/assistant/...',
    )
}

/**
 * An assistant message has to stand between a tool's result and the next user message.
 */
export const wantsToolsAnswered: MakerRule = ({ messages }) => {
  if (messages.some(({ role }, place) => role === 'user' && messages[place - 1]?.role === 'tool'))
    throw makerRefusal(400, 'Mistral', "Unexpected role 'user' after role 'tool'")
}

/**
 * Null passes, an empty text doesn't: a message that only holds calls needs null as its content.
 */
export const wantsWords: MakerRule = ({ messages }) => {
  if (messages.some(({ content }) => typeof content === 'string' && !content.trim()))
    throw makerRefusal(400, 'Anthropic', 'messages: text content blocks must contain non-whitespace text')
}

/**
 * Ids must differ across the whole talk, not just within a message. The empty ids that answerChat
 * gives for namesNoCalls are refused here when they are sent back.
 */
export const wantsIds: MakerRule = asked => {
  const ids = callsIn(asked).map(({ id }) => id)
  if (ids.some(id => !id) || new Set(ids).size < ids.length)
    throw makerRefusal(400, 'OpenAI', 'Invalid tool_calls: each one needs an id of its own.')
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

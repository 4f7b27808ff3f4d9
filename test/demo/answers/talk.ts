import type { ChatBody, Spoken } from '../../gateway/gateway'
import { ownVoice } from './ownVoice'

/** What the demo's model has before it, as far as it concerns the latest question. */
export interface Talk {
  system: string
  question: string
  /** What its tools have found so far, oldest first. */
  results: { name: string; input: Record<string, unknown>; found: unknown }[]
}

const ASSISTANT = "You are QuartzMill's assistant for product and engineering work."
const BRAINSTORM = "You are QuartzMill's assistant for brainstorming"

const isTalk = (system: string) => [ASSISTANT, BRAINSTORM].some(opening => system.startsWith(opening))

/** What a model says that can't look anything up. */
export function regretMissingTools({ messages, tools }: ChatBody): string | undefined {
  if (tools || !isTalk(String(messages[0]?.content))) return undefined
  return say("I can't look anything up as this model. Choose one that can use tools, and ask me again.")
}

/** The talk with the assistant, unless no person made the request or the model can't look anything up. */
export const assistantTalk = (asked: ChatBody) => readTalk(asked, ASSISTANT)
export const brainstormTalk = (asked: ChatBody) => readTalk(asked, BRAINSTORM)

function readTalk({ messages, tools }: ChatBody, opening: string): Talk | undefined {
  const system = String(messages[0]?.content)
  if (!system.startsWith(opening) || !tools) return undefined
  const start = messages.findLastIndex(({ role }) => role === 'user')
  const answers = new Map(messages.map(({ tool_call_id, content }) => [tool_call_id, String(content)]))
  const calls = messages.slice(start).flatMap(({ tool_calls = [] }) => tool_calls)
  return {
    system,
    question: String(messages[start]?.content),
    results: calls.map(({ id, function: { name, arguments: input } }) => ({
      name,
      input: JSON.parse(input),
      found: parse(answers.get(id) ?? ''),
    })),
  }
}

/** A result that was too long for the model is no JSON any more, and counts as empty. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return {}
  }
}

/** What a tool found, each time that it was asked. Failures are left out. */
export function foundBy<Found>({ results }: Talk, name: string): Found[] {
  return results
    .filter(result => result.name === name && !(Object(result.found) as { error?: string }).error)
    .map(({ found }) => found as Found)
}

export const wasAsked = ({ results }: Talk, name: string) => results.some(result => result.name === name)

export const look = (...toolCalls: NonNullable<Spoken['toolCalls']>): Spoken => ({ toolCalls })

export const say = (...lines: string[]): string => [...lines, '', ownVoice].join('\n')

/** The first sentence of what somebody wrote. */
export function firstSentence(text: string): string {
  return /^.+?[.!?](?=\s|$)/.exec(text.trim().replaceAll(/\s+/g, ' '))?.[0] ?? text.trim()
}

/** The ticket that a question names, or is asked beside. */
export function keyOf({ question, system }: Talk): string | undefined {
  return (/\b[A-Z]+-\d+\b/.exec(question) ?? /(?<=^## Focus ticket: )\S+/m.exec(system))?.[0]
}

import { useSyncExternalStore } from 'react'
import type { AgentChatResult, AgentMessage, AgentTurnProgress } from '../../../shared/assistant/assistant'
import { failureText, isStop } from '../../foundation/failureText'
import { normalizeToolName } from '../../foundation/text/normalizeToolName'

/** An answer that is being written. */
interface Turn {
  threadId: string
  activity: string
  text: string
  /** Some of its text came while nobody listened, so what follows would make no sense. */
  missed?: boolean
}

/** How the last question went, where that needs a word. */
interface Outcome {
  text: string
  failed?: boolean
  /** It is what was said before that is missing. */
  unread?: boolean
  retry?: () => void
}

interface Thread {
  /** Absent until they have been read once. */
  messages?: AgentMessage[]
  outcome?: Outcome
}

interface TalkState {
  threads: Record<string, Thread>
  turn?: Turn
}

interface Question {
  threadId: string
  message: AgentMessage
  send: () => Promise<AgentChatResult>
  retry?: () => void
  stoppedText: string
}

export const THINKING = 'Thinking…'
/** Until an answer that says nothing more is stored. */
const STORED_MS = 1000

/**
 * What is said with an assistant, in one thread or several, answering one question at a time. It outlasts the
 * screens that show it, since an answer is written to its end also while its panel is closed.
 */
export class Talk {
  state: TalkState = { threads: {} }
  #listeners = new Set<() => void>()
  #readAgain = new Map<string, () => Promise<void>>()
  #readingAgain?: ReturnType<typeof setTimeout>

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  /** Reads the thread again. What was said meanwhile stays below it. */
  async read(threadId: string, list: () => Promise<AgentMessage[]>): Promise<void> {
    const read = () => this.read(threadId, list)
    this.#readAgain.set(threadId, read)
    let stored: AgentMessage[]
    try {
      stored = await list()
    } catch (error) {
      const text = failureText(error, 'Unable to load messages.')
      // What is shown stays, and says enough.
      if (!this.#thread(threadId).messages)
        this.#change(threadId, { messages: [], outcome: { text, failed: true, unread: true, retry: read } })
      return
    }
    const known = new Set(stored.map(({ id }) => id))
    const last = stored.at(-1)?.createdAt ?? ''
    const { messages = [], outcome } = this.#thread(threadId)
    const fresh = messages.filter(({ id, createdAt }) => !known.has(id) && createdAt > last)
    this.#change(threadId, {
      messages: [...stored, ...fresh],
      outcome: outcome?.unread ? undefined : outcome,
    })
  }

  /** The answer's result, or nothing when there was none: then the thread says why. */
  async ask({ threadId, message, send, retry, stoppedText }: Question): Promise<AgentChatResult | undefined> {
    const turn = { threadId, activity: THINKING, text: '' }
    const { messages = [] } = this.#thread(threadId)
    const asked = messages.some(({ id }) => id === message.id) ? messages : [...messages, message]
    this.#change(threadId, { messages: asked, outcome: undefined }, { turn })
    try {
      const result = await send()
      const { messages: before = [] } = this.#thread(threadId)
      this.#change(threadId, { messages: [...before, result.message], outcome: limitOf(result) }, NO_TURN)
      return result
    } catch (error) {
      const text = failureText(error, 'Unable to send message.')
      const outcome = isStop(text) ? { text: stoppedText, retry } : { text, failed: true, retry }
      this.#change(threadId, { outcome }, NO_TURN)
    }
  }

  /** Follows the answer for as long as the talk can be heard; returns the end of it. */
  listen(turnKey: string): () => void {
    const end = window.quartzMill.onAgentTurnProgress(event => {
      if (event.turnKey === turnKey) this.#hear(event.progress)
    })
    return () => {
      end()
      // By then another workspace's messages would be read.
      clearTimeout(this.#readingAgain)
      const { turn } = this.state
      if (turn) this.#set({ turn: { ...turn, activity: THINKING, text: '', missed: true } })
    }
  }

  forget(threadId: string): void {
    this.#change(threadId, { messages: [], outcome: undefined })
  }

  #set(change: Partial<TalkState>): void {
    this.state = { ...this.state, ...change }
    for (const listener of this.#listeners) listener()
  }

  #thread(threadId: string): Thread {
    return this.state.threads[threadId] ?? {}
  }

  #change(threadId: string, change: Partial<Thread>, rest: Partial<TalkState> = {}): void {
    const { threads } = this.state
    this.#set({ threads: { ...threads, [threadId]: { ...threads[threadId], ...change } }, ...rest })
  }

  #hear(progress: AgentTurnProgress): void {
    const { turn } = this.state
    if (!turn) this.#awaitAnswer()
    else if (progress.kind === 'token') {
      if (!turn.missed) this.#set({ turn: { ...turn, text: turn.text + progress.text } })
    } else this.#set({ turn: { ...turn, ...settle(turn.text), activity: describe(progress) } })
  }

  /** An answer to what was asked before the page was loaded anew comes to nobody: it is read when it is stored. */
  #awaitAnswer(): void {
    clearTimeout(this.#readingAgain)
    this.#readingAgain = setTimeout(() => {
      for (const read of this.#readAgain.values()) void read()
    }, STORED_MS)
  }
}

const NO_TURN = { turn: undefined }

/** What is said after a tool has run is a new paragraph. */
function settle(text: string): Pick<Turn, 'text'> {
  return { text: text && !text.endsWith('\n\n') ? `${text}\n\n` : text }
}

function describe(progress: Exclude<AgentTurnProgress, { kind: 'token' }>): string {
  if (progress.kind === 'status') return progress.message
  const { toolName, detail } = progress
  return `Using ${normalizeToolName(toolName)}${detail ? ` · ${detail}` : ''}`
}

function limitOf({ truncated, iterationLimitReached }: AgentChatResult): Outcome | undefined {
  if (truncated) return { text: "The response hit the model's output limit and may be cut off." }
  if (iterationLimitReached)
    return { text: 'The assistant hit its tool-call limit and answered from what it had gathered.' }
}

const talks = new Map<string, Talk>()

/** The talk of a workspace, or of a brainstorm. */
export function talkOf(ownerId: string): Talk {
  const talk = talks.get(ownerId) ?? new Talk()
  talks.set(ownerId, talk)
  return talk
}

/** What a component shows of the talk. */
export function useTalk<Part>(talk: Talk, select: (state: TalkState) => Part): Part {
  return useSyncExternalStore(talk.subscribe, () => select(talk.state))
}

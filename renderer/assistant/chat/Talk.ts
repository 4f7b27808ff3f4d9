import { useSyncExternalStore } from 'react'
import type { AgentChatResult, AgentMessage, AgentTurnProgress } from '../../../shared/assistant/assistant'
import { failureText, isStop } from '../../foundation/failureText'
import { normalizeToolName } from '../../foundation/text/normalizeToolName'

/** An answer that is being written. */
interface Turn {
  threadId: string
  /** What the assistant is doing for it, in words. */
  activity: string
  /** The answer as far as it has come. */
  text: string
  /** Some of the text came while nobody listened. What follows it would make no sense, so it isn't shown. */
  missed?: boolean
}

/** Why the last question has no answer, or what its answer lacks. */
interface Outcome {
  text: string
  failed?: boolean
  /** The failure is that the thread's earlier messages couldn't be read. */
  unread?: boolean
  retry?: () => void
}

interface Thread {
  /** Absent until the stored messages have been read once. */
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
/** An answer whose progress has been silent for so long has ended and is stored. */
const STORED_AFTER_MS = 1000

/**
 * The conversation with one assistant, in one thread or several. The assistant answers one question at a time. A talk
 * outlasts the screens that show it, since an answer is written to its end also while its panel is closed.
 */
export class Talk {
  state: TalkState = { threads: {} }
  private readonly listeners = new Set<() => void>()
  /** How each thread is read again, by thread. */
  private readonly readers = new Map<string, () => Promise<void>>()
  private rereadTimer?: ReturnType<typeof setTimeout>

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** Reads the thread's stored messages. Those that were written while they were read stay below them. */
  async read(threadId: string, list: () => Promise<AgentMessage[]>): Promise<void> {
    const read = () => this.read(threadId, list)
    this.readers.set(threadId, read)
    let stored: AgentMessage[]
    try {
      stored = await list()
    } catch (error) {
      const text = failureText(error, 'Unable to load messages.')
      // Messages that were read before stay shown, and then nobody needs to know.
      if (!this.thread(threadId).messages)
        this.change(threadId, { messages: [], outcome: { text, failed: true, unread: true, retry: read } })
      return
    }
    const known = new Set(stored.map(({ id }) => id))
    const last = stored.at(-1)?.createdAt ?? ''
    const { messages = [], outcome } = this.thread(threadId)
    const fresh = messages.filter(({ id, createdAt }) => !known.has(id) && createdAt > last)
    this.change(threadId, {
      messages: [...stored, ...fresh],
      outcome: outcome?.unread ? undefined : outcome,
    })
  }

  /** Returns the result of the answer. Without an answer it returns nothing, and the thread's outcome says why. */
  async ask({ threadId, message, send, retry, stoppedText }: Question): Promise<AgentChatResult | undefined> {
    const turn = { threadId, activity: THINKING, text: '' }
    const { messages = [] } = this.thread(threadId)
    const asked = messages.some(({ id }) => id === message.id) ? messages : [...messages, message]
    this.change(threadId, { messages: asked, outcome: undefined }, { turn })
    try {
      const result = await send()
      const { messages: before = [] } = this.thread(threadId)
      const outcome = describeLimit(result)
      this.change(threadId, { messages: [...before, result.message], outcome }, { turn: undefined })
      return result
    } catch (error) {
      const text = failureText(error, 'Unable to send message.')
      const outcome = isStop(text) ? { text: stoppedText, retry } : { text, failed: true, retry }
      this.change(threadId, { outcome }, { turn: undefined })
    }
  }

  /** Shows the progress of answers while a screen shows the talk. Returns the function that ends it. */
  listen(turnKey: string): () => void {
    const end = window.quartzMill.onAgentTurnProgress(event => {
      if (event.turnKey === turnKey) this.hear(event.progress)
    })
    return () => {
      end()
      // When the timer ends, another workspace may be shown, and that one's messages would be read.
      clearTimeout(this.rereadTimer)
      const { turn } = this.state
      if (turn) this.set({ turn: { ...turn, activity: THINKING, text: '', missed: true } })
    }
  }

  forget(threadId: string): void {
    this.change(threadId, { messages: [], outcome: undefined })
  }

  private set(change: Partial<TalkState>): void {
    this.state = { ...this.state, ...change }
    for (const listener of this.listeners) listener()
  }

  private thread(threadId: string): Thread {
    return this.state.threads[threadId] ?? {}
  }

  private change(threadId: string, change: Partial<Thread>, rest: Partial<TalkState> = {}): void {
    const { threads } = this.state
    this.set({ threads: { ...threads, [threadId]: { ...threads[threadId], ...change } }, ...rest })
  }

  private hear(progress: AgentTurnProgress): void {
    const { turn } = this.state
    if (!turn) this.readOnceStored()
    else if (progress.kind === 'token') {
      if (!turn.missed) this.set({ turn: { ...turn, text: turn.text + progress.text } })
    } else
      this.set({ turn: { ...turn, text: endParagraph(turn.text), activity: describeActivity(progress) } })
  }

  /**
   * For progress of an answer that this page hasn't asked for: the question was put before the page was reloaded, so
   * the answer is only found among the stored messages.
   */
  private readOnceStored(): void {
    clearTimeout(this.rereadTimer)
    this.rereadTimer = setTimeout(() => {
      for (const read of this.readers.values()) void read()
    }, STORED_AFTER_MS)
  }
}

/** What the assistant writes after it has used a tool begins a new paragraph. */
function endParagraph(text: string): string {
  return text && !text.endsWith('\n\n') ? `${text}\n\n` : text
}

function describeActivity(progress: Exclude<AgentTurnProgress, { kind: 'token' }>): string {
  if (progress.kind === 'status') return progress.message
  const { toolName, detail } = progress
  return `Using ${normalizeToolName(toolName)}${detail ? ` · ${detail}` : ''}`
}

function describeLimit({ truncated, iterationLimitReached }: AgentChatResult): Outcome | undefined {
  if (truncated) return { text: "The response hit the model's output limit and may be cut off." }
  if (iterationLimitReached)
    return { text: 'The assistant hit its tool-call limit and answered from what it had gathered.' }
}

const talks = new Map<string, Talk>()

/** The one talk of a workspace or of a brainstorm session, by the id of either. */
export function talkOf(ownerId: string): Talk {
  const talk = talks.get(ownerId) ?? new Talk()
  talks.set(ownerId, talk)
  return talk
}

/** The part of the talk's state that a component shows. The component is drawn again only when that part changes. */
export function useTalk<Part>(talk: Talk, select: (state: TalkState) => Part): Part {
  return useSyncExternalStore(talk.subscribe, () => select(talk.state))
}

import type { Readable, Writable } from 'node:stream'
import type { CDPEvents, CDPSession } from 'puppeteer-core'

const ENDED = 'The browser has ended.'

interface Message {
  id?: number
  sessionId?: string
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
}

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
}

/** One party in the browser that takes commands and reports events: the browser itself, or one of its pages. */
export interface BrowserSession {
  send: CDPSession['send']
  /** Sends a command whose outcome nobody waits for. */
  post: (...command: Parameters<CDPSession['send']>) => void
  on<Name extends keyof CDPEvents>(event: Name, listener: (params: CDPEvents[Name]) => void): void
}

/**
 * The browser's debugging protocol over the two pipes that the browser got at its start: JSON texts, each ended
 * by a zero byte. Written out here because a start of the application must not wait for a whole automation
 * library to load.
 */
export class DebuggingPipe {
  private readonly waiting = new Map<number, Waiting>()
  private readonly listeners = new Map<string, ((params: never) => void)[]>()
  private readonly toBrowser: Writable
  private unfinished: Buffer[] = []
  private lastId = 0
  private hasEnded = false

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.toBrowser = toBrowser
    fromBrowser.on('data', chunk => this.read(chunk))
    for (const stream of [toBrowser, fromBrowser]) {
      // A browser that has gone shows as the end of its pipes.
      stream.on('error', () => {})
      stream.on('close', () => this.end())
    }
  }

  session(sessionId?: string): BrowserSession {
    return {
      send: (method, params) =>
        new Promise((resolve, reject) => {
          if (this.hasEnded) return reject(new Error(ENDED))
          const id = this.write(sessionId, method, params)
          this.waiting.set(id, { resolve: result => resolve(result as never), reject })
        }),
      post: (method, params) => void this.write(sessionId, method, params),
      on: (event, listener) => {
        const key = listenerKey(event as string, sessionId)
        this.listeners.set(key, [...(this.listeners.get(key) ?? []), listener])
      },
    }
  }

  private write(sessionId: string | undefined, method: string, params: unknown): number {
    this.lastId += 1
    const command = JSON.stringify({ id: this.lastId, sessionId, method, params })
    if (!this.hasEnded) this.toBrowser.write(`${command}\0`)
    return this.lastId
  }

  private read(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      const message = Buffer.concat([...this.unfinished, chunk.subarray(start, end)])
      this.unfinished = []
      start = end + 1
      this.receive(JSON.parse(message.toString('utf8')))
    }
    if (start < chunk.length) this.unfinished.push(chunk.subarray(start))
  }

  private receive({ id, sessionId, method, params, result, error }: Message): void {
    if (method) {
      for (const listener of this.listeners.get(listenerKey(method, sessionId)) ?? [])
        listener(params as never)
    }
    if (id === undefined) return
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) waiting?.reject(new Error(error.message))
    else waiting?.resolve(result)
  }

  private end(): void {
    this.hasEnded = true
    for (const { reject } of this.waiting.values()) reject(new Error(ENDED))
    this.waiting.clear()
  }
}

function listenerKey(event: string, sessionId = ''): string {
  return `${sessionId} ${event}`
}

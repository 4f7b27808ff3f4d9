import { WebSocket } from 'undici'
import { durationMs } from './BufferingSession'

/** How much faster than it was spoken sound may be sent. Live services don't take it much faster. */
const FASTEST = 1.25
/**
 * The longest sound that is still sent after the turn's end. If more is left, the whole recording is transcribed
 * instead, which costs a second time.
 */
const LONGEST_REST_MS = 4000
const CLOSING_MS = 1000

/**
 * A connection to a live service. Sound that was spoken before the connection was open is sent a little faster than it
 * was spoken, until the service has caught up.
 */
export class PacedSocket {
  private readonly socket: WebSocket
  private readonly waiting: Uint8Array[] = []
  private readonly closed: Promise<void>
  private nextAt = 0
  private timer: NodeJS.Timeout | undefined
  private isClosed = false
  private onSent = () => {}

  constructor(url: string, headers: Record<string, string>, onMessage: (text: string) => void) {
    this.socket = new WebSocket(url, { headers })
    this.socket.addEventListener('open', () => this.sendWaiting())
    this.socket.addEventListener('message', ({ data }) => {
      if (typeof data === 'string') onMessage(data)
    })
    this.closed = new Promise(resolve => {
      const close = () => {
        this.isClosed = true
        clearTimeout(this.timer)
        resolve()
      }
      this.socket.addEventListener('close', close)
      this.socket.addEventListener('error', close)
    })
  }

  get hasClosed(): boolean {
    return this.isClosed
  }

  /** Whether the service hasn't got all sound yet. */
  get isBehind(): boolean {
    return this.waiting.length > 0
  }

  sendSound(frame: Uint8Array): void {
    if (this.isClosed) return
    this.waiting.push(frame)
    this.sendWaiting()
  }

  /**
   * Sends the closing message and closes the connection once the service has closed it, `isAnswered` has settled or the
   * time is over.
   */
  async finish(message: object, isAnswered: Promise<unknown>, timeoutMs: number): Promise<void> {
    await this.sendRest()
    clearTimeout(this.timer)
    if (this.socket.readyState === WebSocket.OPEN) {
      this.socket.send(JSON.stringify(message))
      await this.closedOr(isAnswered, timeoutMs)
    }
    this.socket.close()
    // Some services refuse another connection until this one is closed.
    await this.closedOr(new Promise(() => {}), CLOSING_MS)
  }

  private async closedOr(other: Promise<unknown>, timeoutMs: number): Promise<void> {
    let overdue: NodeJS.Timeout | undefined
    const timeout = new Promise(resolve => {
      overdue = setTimeout(resolve, timeoutMs)
    })
    await Promise.race([this.closed, other, timeout])
    clearTimeout(overdue)
  }

  private async sendRest(): Promise<void> {
    const restMs = this.waiting.reduce((ms, frame) => ms + durationMs(frame.length), 0)
    if (restMs === 0 || restMs > LONGEST_REST_MS || this.socket.readyState !== WebSocket.OPEN) return
    const sent = new Promise<void>(resolve => {
      this.onSent = resolve
    })
    await Promise.race([sent, this.closed])
  }

  private sendWaiting(): void {
    clearTimeout(this.timer)
    while (this.waiting.length > 0 && this.socket.readyState === WebSocket.OPEN) {
      const early = this.nextAt - performance.now()
      if (early > 0) {
        this.timer = setTimeout(() => this.sendWaiting(), early)
        return
      }
      const frame = this.waiting.shift()!
      this.socket.send(frame)
      this.nextAt = performance.now() + durationMs(frame.length) / FASTEST
    }
    if (this.waiting.length === 0) this.onSent()
  }
}

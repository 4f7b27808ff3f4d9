import type { Driver } from './drivers'

/** Milliseconds that one frame may advance: after a stall, motion goes on instead of jumping. */
export const MAX_DT = 64

/** Gets the milliseconds since the previous frame, and this frame's own timestamp. */
export type FrameCallback = (dt: number, now: number) => void

/** The frame clock. It asks its driver for frames only while it has somebody to call. */
export class Ticker {
  private readonly _driver: Driver
  private readonly _fns = new Set<FrameCallback>()
  private _handle: number | undefined
  private _last: number | undefined
  private _ticking = false

  constructor(driver: Driver) {
    this._driver = driver
  }

  get running(): boolean {
    return this._handle !== undefined
  }

  get size(): number {
    return this._fns.size
  }

  add(fn: FrameCallback): () => void {
    this._fns.add(fn)
    if (!this.running && !this._ticking) {
      this._last = undefined
      this._schedule()
    }
    return () => this.remove(fn)
  }

  remove(fn: FrameCallback): void {
    this._fns.delete(fn)
    if (this._fns.size > 0 || this._handle === undefined) return
    this._driver.cancel(this._handle)
    this._handle = undefined
    this._last = undefined
  }

  private _schedule(): void {
    this._handle = this._driver.schedule(now => this._tick(now))
  }

  /** Callbacks may add and remove others; that counts from the next frame on. */
  private _tick(now: number): void {
    this._handle = undefined
    const dt = this._last === undefined ? 0 : Math.min(now - this._last, MAX_DT)
    this._last = now
    this._ticking = true
    for (const fn of [...this._fns]) {
      try {
        fn(dt, now)
      } catch (error) {
        this._fns.delete(fn)
        console.error('zephyrwise: ticker callback threw and was removed', error)
      }
    }
    this._ticking = false
    if (this._fns.size > 0) this._schedule()
    else this._last = undefined
  }
}

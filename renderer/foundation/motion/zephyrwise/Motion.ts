/*
 * Carries a motion from its first frame to its single end. A subclass starts frames with `_play`,
 * moves its value in `_tick`, reports it with `_update` and ends with `_complete`, while `cancel`
 * is the other way to end. Either end stops the frames, marks the motion done, calls back and then
 * settles `finished`, in that order.
 */
import { controllable, type Outcome, type Playable } from './playable'
import type { Ticker } from './Ticker'

export interface MotionResult<T> extends Outcome {
  value: T
}

export interface MotionOptions<T> {
  from: T
  to: T
  onUpdate?: (value: T, motion: Motion<T>) => void
  onComplete?: (value: T) => void
  onCancel?: (value: T) => void
}

/** What tweens and springs share: frames while they play, and one end. Once done, they ignore everything. */
export abstract class Motion<T> implements Playable<MotionResult<T>> {
  readonly finished: Promise<MotionResult<T>>
  protected _playing = false
  protected _done = false
  private readonly _ticker: Ticker
  private readonly _callbacks: MotionOptions<T>
  private readonly _settle: (result: MotionResult<T>) => void
  private _remove: (() => void) | undefined

  constructor(ticker: Ticker, callbacks: MotionOptions<T>) {
    this._ticker = ticker
    this._callbacks = callbacks
    const { finished, settle } = controllable<MotionResult<T>>()
    this.finished = finished
    this._settle = settle
  }

  abstract get value(): T

  protected abstract _tick(dt: number): void

  get playing(): boolean {
    return this._playing
  }

  cancel(): this {
    if (this._done) return this
    this._teardown()
    // Set before the callback runs, so an `onCancel` that calls `cancel` again finds the motion
    // done and returns at once.
    this._done = true
    this._callbacks.onCancel?.(this.value)
    this._settle({ finished: false, cancelled: true, value: this.value })
    return this
  }

  /**
   * Has no guard of its own: callers first check that the motion is neither playing nor done.
   */
  protected _play(): void {
    this._playing = true
    this._remove = this._ticker.add(this._frame)
  }

  /**
   * Leaves `_done` alone, so a paused tween can play again. Before the first start there is
   * nothing to remove, and it still works.
   */
  protected _teardown(): void {
    this._remove?.()
    this._remove = undefined
    this._playing = false
  }

  protected _update(): void {
    this._callbacks.onUpdate?.(this.value, this)
  }

  protected _complete(): void {
    this._teardown()
    this._done = true
    this._callbacks.onComplete?.(this.value)
    this._settle({ finished: true, cancelled: false, value: this.value })
  }

  /** The ticker still calls a motion that another one stopped earlier in the same frame. */
  private readonly _frame = (dt: number): void => {
    if (this._playing) this._tick(dt)
  }
}

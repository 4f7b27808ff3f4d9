import { type Curve, type EasingName, resolve } from './easing'
import { interpolate } from './interpolate'
import { Motion, type MotionOptions } from './Motion'
import type { Ticker } from './Ticker'

export interface TweenTiming {
  /** Milliseconds. */
  duration?: number
  easing?: EasingName
}

export interface TweenOptions<T> extends MotionOptions<T>, TweenTiming {
  /** Milliseconds before the motion begins. */
  delay?: number
}

let made = 0

/** Moves a value to its end in a fixed time. Redirected on its way, it goes on from where it is. */
export class Tween<T> extends Motion<T> {
  readonly id: string
  private _duration: number
  private readonly _delay: number
  private _ease: Curve
  private _to: T
  private _fn: (t: number) => T
  private _value: T
  /** Below zero while the delay runs. */
  private _elapsed: number

  constructor(ticker: Ticker, options: TweenOptions<T>) {
    const { from, to, duration = 300, delay = 0, easing = 'smooth' } = options
    if (from === undefined || to === undefined) {
      throw new Error('zephyrwise: tween requires `from` and `to`')
    }
    super(ticker, options)
    this.id = `tween-${++made}`
    this._duration = Math.max(0, duration)
    this._delay = Math.max(0, delay)
    this._ease = resolve(easing)
    this._to = to
    this._fn = interpolate(from, to)
    this._value = from
    this._elapsed = -this._delay
  }

  get value(): T {
    return this._value
  }

  get target(): T {
    return this._to
  }

  /** How much of the time has passed, from 0 to 1, without easing. */
  get progress(): number {
    if (this._duration === 0) return this._done ? 1 : 0
    return Math.min(1, Math.max(0, this._elapsed / this._duration))
  }

  /** Without duration and delay the tween is at its end before this returns. */
  start(): this {
    if (this._playing || this._done) return this
    if (this._duration === 0 && this._delay === 0) return this.finish()
    this._play()
    return this
  }

  retarget(to: T, { duration, easing }: TweenTiming = {}): this {
    if (this._done) return this
    this._fn = interpolate(this._value, to)
    this._to = to
    this._elapsed = 0
    if (duration !== undefined) this._duration = Math.max(0, duration)
    if (easing !== undefined) this._ease = resolve(easing)
    return this.start()
  }

  pause(): this {
    if (this._playing) this._teardown()
    return this
  }

  resume(): this {
    if (!this._playing && !this._done) this._play()
    return this
  }

  finish(): this {
    if (this._done) return this
    this._moveTo(1)
    this._complete()
    return this
  }

  protected _tick(dt: number): void {
    this._elapsed += dt
    if (this._elapsed < 0) return
    const t = this._duration === 0 ? 1 : Math.min(1, this._elapsed / this._duration)
    this._moveTo(this._ease(t))
    if (t >= 1) this._complete()
  }

  private _moveTo(progress: number): void {
    this._value = this._fn(progress)
    this._update()
  }
}

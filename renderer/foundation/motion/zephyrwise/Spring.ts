import { Motion, type MotionOptions } from './Motion'
import type { Ticker } from './Ticker'

/** The simulation's unit of time is the second; the rest limits suit values in pixels. */
const DEFAULTS = { stiffness: 170, damping: 24, mass: 1, restDelta: 0.05, restSpeed: 2 }

/** Longest step of the integration, in milliseconds: it stays stable whatever the frame rate. */
const SUBSTEP = 8

export type SpringValue = number | { [key: string]: number }

export interface SpringOptions<T extends SpringValue> extends MotionOptions<T>, Partial<typeof DEFAULTS> {}

interface Component {
  position: number
  target: number
  velocity: number
}

/** Moves a number, or a record of numbers, like a damped spring. Redirected, it keeps its speed. */
export class Spring<T extends SpringValue> extends Motion<T> {
  private readonly _cfg: typeof DEFAULTS
  /** The keys of a record, fixed at the start; none for a plain number. */
  private readonly _keys: string[] | undefined
  private readonly _components: Component[]

  constructor(ticker: Ticker, options: SpringOptions<T>) {
    const { from, to } = options
    if (from === undefined || to === undefined) {
      throw new Error('zephyrwise: spring requires `from` and `to`')
    }
    super(ticker, options)
    this._cfg = { ...DEFAULTS, ...options }
    this._keys = typeof from === 'number' ? undefined : Object.keys(to)
    const targets = this._toVector(to)
    this._components = this._toVector(from).map((position, index) => ({
      position,
      target: targets[index]!,
      velocity: 0,
    }))
  }

  get value(): T {
    const positions = this._components.map(({ position }) => position)
    const value = this._keys
      ? Object.fromEntries(this._keys.map((key, index) => [key, positions[index]]))
      : positions[0]
    return value as T
  }

  start(): this {
    if (!this._playing && !this._done) this._play()
    return this
  }

  retarget(to: T): this {
    if (this._done) return this
    const targets = this._toVector(to)
    for (const [index, component] of this._components.entries()) component.target = targets[index]!
    return this.start()
  }

  finish(): this {
    if (!this._done) this._settleDown()
    return this
  }

  protected _tick(dt: number): void {
    for (let left = dt; left > 0; left -= SUBSTEP) this._integrate(Math.min(SUBSTEP, left) / 1000)
    this._update()
    if (this._atRest()) this._settleDown()
  }

  /** The new speed moves the position (semi-implicit Euler), which keeps the spring from gaining energy. */
  private _integrate(seconds: number): void {
    const { stiffness, damping, mass } = this._cfg
    for (const component of this._components) {
      const force = -stiffness * (component.position - component.target) - damping * component.velocity
      component.velocity += (force / mass) * seconds
      component.position += component.velocity * seconds
    }
  }

  private _atRest(): boolean {
    const { restDelta, restSpeed } = this._cfg
    return this._components.every(
      ({ position, target, velocity }) =>
        Math.abs(position - target) <= restDelta && Math.abs(velocity) <= restSpeed,
    )
  }

  private _settleDown(): void {
    for (const component of this._components) {
      component.position = component.target
      component.velocity = 0
    }
    this._update()
    this._complete()
  }

  private _toVector(value: SpringValue): number[] {
    if (!this._keys) return [value as number]
    const record = value as Record<string, number>
    return this._keys.map(key => {
      const component = record[key]
      if (typeof component !== 'number') throw new Error(`zephyrwise: spring key "${key}" must be a number`)
      return component
    })
  }
}

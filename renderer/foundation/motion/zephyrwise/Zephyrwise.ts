import type { Driver } from './drivers'
import type { Playable } from './playable'
import { Spring, type SpringOptions, type SpringValue } from './Spring'
import { Ticker } from './Ticker'
import { Tween, type TweenOptions } from './Tween'
import { type Factory, parallel, sequence, stagger } from './timeline'

/** The motion engine: one ticker, and everything that moves on it. */
export class Zephyrwise {
  readonly ticker: Ticker
  /** Lets new motions jump to their end; those under way are left alone. */
  reducedMotion: boolean
  private readonly _active = new Set<Playable>()

  constructor({ driver, reducedMotion = false }: { driver: Driver; reducedMotion?: boolean }) {
    this.ticker = new Ticker(driver)
    this.reducedMotion = reducedMotion
  }

  get activeCount(): number {
    return this._active.size
  }

  get idle(): boolean {
    return this._active.size === 0 && !this.ticker.running
  }

  tween<T>(options: TweenOptions<T>): Tween<T> {
    const timing = this.reducedMotion ? { duration: 0, delay: 0 } : {}
    return this._track(new Tween(this.ticker, { ...options, ...timing })).start()
  }

  /** Under reduced motion the result is a tween that has reached the end. */
  spring<T extends SpringValue>(options: SpringOptions<T>): Spring<T> | Tween<T> {
    if (!this.reducedMotion) return this._track(new Spring(this.ticker, options)).start()
    const { from, to, onUpdate, onComplete, onCancel } = options
    return this.tween({ from, to, duration: 0, onUpdate, onComplete, onCancel })
  }

  sequence(factories: readonly Factory[]): Playable {
    return sequence(factories)
  }

  parallel(factories: readonly Factory[]): Playable {
    return parallel(factories)
  }

  stagger<T>(
    items: readonly T[],
    makePlayable: (item: T, position: number) => Playable,
    staggerMs?: number,
  ): Playable {
    return stagger(this.ticker, items, makePlayable, staggerMs)
  }

  /** Stops what moves now. A stagger goes on starting its items, and the engine stays usable. */
  dispose(): void {
    for (const playable of this._active) playable.cancel()
    this._active.clear()
  }

  private _track<P extends Playable>(playable: P): P {
    this._active.add(playable)
    playable.finished.then(() => this._active.delete(playable))
    return playable
  }
}

import { controllable, type Outcome, type Playable, together } from './playable'
import type { Ticker } from './Ticker'

/** Makes and starts one playable. */
export type Factory = () => Playable

/** One after another. A step that somebody else cancels ends the sequence, which then counts as finished. */
export function sequence(factories: readonly Factory[]): Playable {
  let cancelled = false
  let step: Playable | undefined
  const play = async (): Promise<Outcome> => {
    for (const factory of factories) {
      step = factory()
      const result = await step.finished
      if (cancelled || result.cancelled) break
    }
    return { finished: !cancelled, cancelled }
  }
  return {
    finished: play(),
    cancel() {
      if (cancelled) return
      cancelled = true
      step?.cancel()
    },
  }
}

/** All at once. */
export function parallel(factories: readonly Factory[]): Playable {
  return together(factories.map(factory => factory()))
}

/** Each item `staggerMs` after the one before, counted in the ticker's time; the first one at once. */
export function stagger<T>(
  ticker: Ticker,
  items: readonly T[],
  makePlayable: (item: T, position: number) => Playable,
  staggerMs = 40,
): Playable {
  const { finished, settle } = controllable<Outcome>()
  const started: Playable[] = []
  let cancelled = false
  let elapsed = 0

  const startDue = () => {
    while (!cancelled && started.length < items.length && elapsed >= started.length * staggerMs) {
      const position = started.length
      started.push(makePlayable(items[position]!, position))
    }
  }
  const onFrame = (dt: number) => {
    elapsed += dt
    startDue()
    if (cancelled || started.length < items.length) return
    ticker.remove(onFrame)
    together(started).finished.then(() => settle({ finished: true, cancelled: false }))
  }

  if (items.length > 0) {
    ticker.add(onFrame)
    startDue()
  } else {
    settle({ finished: true, cancelled: false })
  }
  return {
    finished,
    cancel() {
      if (cancelled) return
      cancelled = true
      ticker.remove(onFrame)
      for (const playable of started) playable.cancel()
      settle({ finished: false, cancelled: true })
    },
  }
}

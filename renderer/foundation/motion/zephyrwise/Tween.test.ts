/*
 * Steps tweens through exact frame times and compares the log of their callbacks. The first frame
 * after the ticker has rested has a dt of 0, so the first number given to `play` adds no time to
 * the tween, whatever its size. The tests cover delay, zero duration, change of target, pause and
 * cancelling.
 */
import { expect, test, vi } from 'vitest'
import { manualDriver } from './drivers'
import { type EasingName, resolve } from './easing'
import { Ticker } from './Ticker'
import { Tween, type TweenOptions } from './Tween'

function setUp(options: Partial<TweenOptions<number>> = {}) {
  const driver = manualDriver()
  const calls: string[] = []
  const tween = new Tween(new Ticker(driver), {
    from: 0,
    to: 100,
    duration: 100,
    onUpdate: value => calls.push(`update ${Math.round(value)}`),
    // Not rounded, unlike the updates, so the log shows that the end value is exact.
    onComplete: value => calls.push(`complete ${value}`),
    onCancel: value => calls.push(`cancel ${Math.round(value)}`),
    ...options,
  })
  const play = (...frames: number[]) => {
    for (const ms of frames) driver.step(ms)
  }
  return { driver, calls, tween, play }
}

test.each<EasingName>(['smooth', 'snappy', 'backOut', 'elasticOut', 'cubicIn'])(
  '%s begins and ends exactly',
  name => {
    const curve = resolve(name)
    // A tween's last frame takes its value from the curve at 1, so a curve that ended beside 1
    // would leave the tween beside its target.
    expect([curve(0), curve(1)]).toEqual([0, 1])
    const highest = Math.max(...Array.from({ length: 100 }, (_, i) => curve(i / 100)))
    expect(highest > 1).toBe(name === 'backOut' || name === 'elasticOut')
  },
)

test('runs after its delay, and tells its end once, after the last value', async () => {
  const { tween, calls, play } = setUp({ delay: 50, easing: 'cubicIn' })
  tween.start()
  // Elapsed time goes from -50 to -10, still within the delay, so nothing is reported.
  play(16, 40)
  expect([calls, tween.value, tween.progress]).toEqual([[], 0, 0])
  // Elapsed time reaches 50, half of the duration: 0.5 cubed is 0.125, so 12.5 is logged as 13.
  // The next frame passes 100 and is held at the end.
  play(60, 60)
  expect(calls).toEqual(['update 13', 'update 100', 'complete 100'])
  tween.cancel().retarget(5).finish()
  expect(calls).toHaveLength(3)
  expect(await tween.finished).toEqual({ finished: true, cancelled: false, value: 100 })
})

test('without duration and delay it is at its end at once; with a delay only after it', () => {
  // A negative duration counts as 0, so `start` finishes the tween without asking for a frame.
  const atOnce = setUp({ duration: -50 })
  expect(atOnce.tween.start().progress).toBe(1)
  expect(atOnce.calls).toEqual(['update 100', 'complete 100'])
  expect(atOnce.driver.hasPending).toBe(false)

  const later = setUp({ duration: 0, delay: 60 })
  later.tween.start()
  later.play(16, 59)
  expect(later.calls).toEqual([])
  // Elapsed time goes from -1 to 0, which is no longer below zero, and without duration that is
  // already the end.
  later.play(1)
  expect(later.calls).toEqual(['update 100', 'complete 100'])
})

test('redirected on its way it goes on from where it is, for its whole duration', () => {
  const { tween, calls, play } = setUp({ easing: 'cubicIn' })
  tween.start()
  play(16, 50)
  tween.retarget(0, { easing: 'smooth' })
  expect(Math.round(tween.value)).toBe(13)
  // The new run takes the full 100 ms (1 + 49 + 50) from 12.5 down to 0, not the 50 ms that were
  // left.
  play(1, 49, 50)
  expect(calls).toEqual(['update 0', 'update 13', 'update 12', 'update 2', 'update 0', 'complete 0'])
})

test('a pause keeps the time that was left', () => {
  const { tween, calls, play } = setUp()
  tween.start()
  play(16, 60)
  tween.pause()
  play(500)
  tween.resume()
  // The 500 ms of the pause do not count, and the first frame after it adds 0: 60 + 39 is 99, one
  // short of the end.
  play(16, 39)
  expect(tween.playing).toBe(true)
  play(1)
  expect(calls.at(-1)).toBe('complete 100')
})

test('cancelled by another callback of the same frame, it changes nothing any more', async () => {
  const driver = manualDriver()
  const ticker = new Ticker(driver)
  const onUpdate = vi.fn()
  // Added before the tween, so it runs first in the frame. The ticker goes through a copy of its
  // callbacks and still calls the tween, which must then ignore the call.
  ticker.add(() => tween.cancel())
  const tween = new Tween(ticker, { from: 0, to: 1, onUpdate }).start()
  driver.step(16)
  expect(onUpdate).not.toHaveBeenCalled()
  expect(await tween.finished).toEqual({ finished: false, cancelled: true, value: 0 })
})

test('refuses to run from or to nothing', () => {
  // The explicit undefined replaces the default `to` of `setUp`.
  expect(() => setUp({ to: undefined })).toThrow('zephyrwise: tween requires `from` and `to`')
})

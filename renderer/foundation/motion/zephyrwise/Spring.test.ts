/*
 * Runs springs frame by frame on a hand-driven clock and collects the values they report. Covers
 * coming to rest, changing target in motion and moving records.
 */
import { expect, test, vi } from 'vitest'
import { manualDriver } from './drivers'
import { Spring, type SpringOptions, type SpringValue } from './Spring'
import { Ticker } from './Ticker'

function setUp<T extends SpringValue>(options: SpringOptions<T>) {
  const driver = manualDriver()
  const values: T[] = []
  const onUpdate = (value: T) => values.push(value)
  return { driver, values, spring: new Spring<T>(new Ticker(driver), { onUpdate, ...options }) }
}

test('comes to rest on its target without passing it', async () => {
  const { driver, values, spring } = setUp<number>({ from: 0, to: 100 })
  spring.start()
  let frames = 1
  while (driver.step(16)) frames++
  expect(frames).toBe(42)
  // The last frame reports twice: 99.962 is within the rest distance of 0.05, so the spring then
  // sets itself to exactly 100 and updates again.
  expect(values.slice(-2).map(value => value.toFixed(3))).toEqual(['99.962', '100.000'])
  expect(Math.max(...values)).toBe(100)
  expect(await spring.finished).toEqual({ finished: true, cancelled: false, value: 100 })
})

test('redirected, it keeps its speed and bends round; a softer one swings beyond', () => {
  const { driver, values, spring } = setUp<number>({ from: 0, to: 100, stiffness: 300, damping: 10 })
  spring.start()
  // The first frame has a dt of 0, so six frames move the spring for 80 ms.
  for (let i = 0; i < 6; i++) driver.step(16)
  const turned = spring.value
  spring.retarget(0)
  driver.step(16)
  expect(spring.value).toBeGreaterThan(turned)
  while (driver.step(16));
  expect(Math.min(...values)).toBeLessThan(-1)
  expect(spring.value).toBe(0)
})

test('moves the keys of a record, each a number', () => {
  const onCancel = vi.fn()
  const { driver, values, spring } = setUp<Record<string, number>>({
    from: { x: 0, y: 0, z: 1 },
    to: { x: 10, y: 20 },
    onCancel,
  })
  spring.start()
  driver.step(16)
  driver.step(16)
  // Keys come from `to`, so the `z` found only in `from` is dropped.
  expect(Object.keys(values[1]!)).toEqual(['x', 'y'])
  expect(values[1]!.y).toBeCloseTo(values[1]!.x! * 2)
  // The record is checked before a target is changed, so the spring stays as it was.
  expect(() => spring.retarget({ x: 1 })).toThrow('zephyrwise: spring key "y" must be a number')
  // `finish` after `cancel` does nothing: the value stays where the second frame left it.
  spring.cancel().finish()
  expect(onCancel).toHaveBeenCalledExactlyOnceWith(values[1])
})

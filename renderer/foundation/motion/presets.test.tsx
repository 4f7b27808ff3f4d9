/*
 * Plays the presets on detached elements with an engine of its own, whose time moves only by
 * driver.step, so that the states between frames can be checked to the millisecond.
 */
import { expect, test } from 'vitest'
import { press, release, staggerIn, staggerNavIn } from './presets'
import { createEngine, DomAnimator, manualDriver } from './zephyrwise'

function setUp() {
  const driver = manualDriver()
  const engine = createEngine({ driver, reducedMotion: false })
  return { driver, engine, animator: new DomAnimator(engine) }
}

test('a release turns an element back from wherever the press got it', () => {
  const { driver, animator } = setUp()
  const element = document.createElement('button')
  const depth = () => new DOMMatrix(element.style.transform).f
  press(element, animator)
  driver.step(16)
  driver.step(20)
  const reached = depth()
  expect(reached).toBeGreaterThan(0)
  release(element, animator)
  driver.step(1)
  expect(Math.abs(depth() - reached)).toBeLessThan(0.1)
  // Nine steps of 31 ms and the 1 ms above make 280, the whole length of the release.
  for (let ms = 1; ms < 280; ms += 31) driver.step(31)
  expect(element.style.transform).toBe('none')
})

test('an item that was pressed on its way in comes to rest in its place', () => {
  const { driver, ...stage } = setUp()
  const item = document.createElement('button')
  const play = (...frames: number[]) => {
    for (const ms of frames) driver.step(ms)
  }
  staggerNavIn([item], stage)
  play(16, 40)
  // This interrupts the entrance early in its 300 ms, with x still short of 0. The press names
  // only scale and y, so x waits for the release.
  press(item, stage.animator)
  play(60, 60)
  release(item, stage.animator)
  play(...Array<number>(6).fill(60))
  expect(item.style.transform).toBe('none')
})

test('the blocks of a view are hidden at once and appear in turn', () => {
  const { driver, ...stage } = setUp()
  const blocks = [0, 1, 2].map(() => document.createElement('div'))
  const moving = () => blocks.map(({ style }) => style.opacity !== '0')
  staggerIn(blocks, stage)
  expect(moving()).toEqual([false, false, false])
  driver.step(16)
  // The gap is 34 ms, counted from the first frame: at 33 only the first block has appeared, and
  // at 35 the second has too.
  driver.step(33)
  expect(moving()).toEqual([true, false, false])
  driver.step(1)
  driver.step(1)
  expect(moving()).toEqual([true, true, false])
})

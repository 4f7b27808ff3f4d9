/*
 * Tests the engine as a whole: reduced motion, the combined playables, its count of active motions
 * and disposal. Frames are played with a pause after each, because steps follow one another, and
 * motions leave the active set, through promises that settle only between frames. A leading frame
 * of 0 ms starts the clock, as the first dt is 0 anyway.
 */
import { expect, test, vi } from 'vitest'
import { manualDriver } from './drivers'
import { Zephyrwise } from './Zephyrwise'

const ENDED = { finished: true, cancelled: false }
const CANCELLED = { finished: false, cancelled: true }

function setUp(reducedMotion = false) {
  const driver = manualDriver()
  const engine = new Zephyrwise({ driver, reducedMotion })
  // Each call makes a tween that is already running, for 100 ms.
  const move = () => engine.tween({ from: 0, to: 1, duration: 100 })
  /** Lets the listeners of completion signals run between frames, as the page does. */
  const play = async (...frames: number[]) => {
    for (const ms of frames) {
      driver.step(ms)
      await new Promise(resolve => setTimeout(resolve))
    }
  }
  return { driver, engine, move, play }
}

test('under reduced motion everything new is at its end at once, and what runs goes on', async () => {
  const { engine, move, play } = setUp()
  const running = move()
  engine.reducedMotion = true
  const onUpdate = vi.fn()
  const tween = engine.tween({ from: 0, to: 5, duration: 500, delay: 100, onUpdate })
  const spring = engine.spring({ from: 0, to: 7, onUpdate })
  // One update each: the duration of 500 and the delay of 100 are overridden, and the spring jumps
  // straight to 7.
  expect(onUpdate.mock.calls.map(([value]) => value)).toEqual([5, 7])
  expect([tween.playing, spring.playing, running.playing]).toEqual([false, false, true])
  // The two that ended still count, since they leave the set in a promise callback that has not
  // run yet.
  expect(engine.activeCount).toBe(3)
  await play(16)
  expect(engine.activeCount).toBe(1)
  await play(60, 60)
  expect(engine.idle).toBe(true)
})

test('a sequence plays one after another and stops with the step that is cancelled', async () => {
  const { engine, move, play } = setUp()
  const second = vi.fn(move)
  const whole = engine.sequence([move, second])
  await play(0, 60)
  expect(second).not.toHaveBeenCalled()
  // The first 60 ends the first step at 120 ms. The second step then starts on a rested ticker, so
  // it needs its own 0 frame before its two of 60.
  await play(60, 0, 60, 60)
  expect(await whole.finished).toEqual(ENDED)
  expect(second).toHaveBeenCalledOnce()

  const stopped = engine.sequence([move, second])
  stopped.cancel()
  expect(await stopped.finished).toEqual(CANCELLED)
  // Still the one call from the first sequence: the cancelled one never made its second step.
  expect(second).toHaveBeenCalledOnce()
})

test('a parallel ends with its last step and tells of any that was cancelled', async () => {
  const { engine, move, play } = setUp()
  const steps = [move(), move()]
  // The steps run already; the factories only hand them over.
  const both = engine.parallel(steps.map(step => () => step))
  const ended = vi.fn()
  both.finished.then(ended)
  steps[0]!.cancel()
  await play(0, 60)
  expect(ended).not.toHaveBeenCalled()
  await play(60)
  // The other step did reach its end, but one cancelled step makes the whole count as cancelled.
  expect(ended).toHaveBeenCalledWith(CANCELLED)
})

test.each([false, true])('a stagger starts its items in time (reduced motion: %s)', async reduced => {
  const { engine, move, play } = setUp(reduced)
  let frame = 0
  const starts: number[] = []
  const all = engine.stagger([0, 1, 2, 3, 4], () => {
    starts.push(frame)
    return move()
  })
  for (frame = 1; frame < 25; frame++) await play(16)
  // Frame n falls at 16 × (n − 1) ms. Frames 4, 6, 9 and 11 are at 48, 80, 128 and 160, the first
  // at or past 40, 80, 120 and 160.
  expect(starts).toEqual([0, 4, 6, 9, 11])
  expect(await all.finished).toEqual(ENDED)
  expect(engine.idle).toBe(true)
})

test('a cancelled stagger stops what it started and starts nothing more', async () => {
  const { engine, move, play } = setUp()
  const make = vi.fn(move)
  const all = engine.stagger([0, 1, 2, 3, 4], make)
  await play(0, 40)
  all.cancel()
  expect(await all.finished).toEqual(CANCELLED)
  await play(60, 60)
  expect(make).toHaveBeenCalledTimes(2)
  expect(engine.idle).toBe(true)
  // With no items it ends as finished, without a frame being played.
  expect(await engine.stagger([], make).finished).toEqual(ENDED)
})

test('disposing stops what moves and leaves the engine usable', async () => {
  const { engine, move, play } = setUp()
  const tween = move()
  const spring = engine.spring({ from: 0, to: 7 })
  engine.dispose()
  // A motion's result also holds its value, so only the two flags are compared.
  expect(await tween.finished).toMatchObject(CANCELLED)
  expect(await spring.finished).toMatchObject(CANCELLED)
  const next = move()
  await play(0, 60, 60)
  expect(next.value).toBe(1)
})

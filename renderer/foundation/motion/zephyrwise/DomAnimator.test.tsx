/*
 * Checks how motions on one element share, hand over and give up its properties. Most tests step a
 * manual driver by exact milliseconds and read the inline styles of an element that is never put
 * in the page. The last one needs the browser itself: it emulates the system's reduced-motion
 * setting and watches which engines follow it.
 */
import { afterEach, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { createEngine, detectReducedMotion } from './createEngine'
import { DomAnimator } from './DomAnimator'
import { manualDriver } from './drivers'
import { transformCss } from './transformCss'

function setUp(reducedMotion = false) {
  const driver = manualDriver()
  const animator = new DomAnimator(createEngine({ driver, reducedMotion }))
  const element = document.createElement('div')
  const play = (...frames: number[]) => {
    for (const ms of frames) driver.step(ms)
  }
  return { animator, element, style: element.style, play }
}

test.each([
  [{}, 'none'],
  [{ x: 10 }, 'translate3d(10px, 0px, 0)'],
  [{ scale: 0.97 }, 'scale(0.97)'],
  [{ x: 1.23456, y: 2, scale: 1.5, rotate: 45 }, 'translate3d(1.235px, 2px, 0) scale(1.5) rotate(45deg)'],
])('%j is written as %s', (part, text) => {
  // Rest values fill what a row leaves out. Parts at rest are not written, an offset along one
  // axis brings both, and 1.23456 is rounded to 1.235.
  expect(transformCss({ x: 0, y: 0, scale: 1, rotate: 0, ...part })).toBe(text)
})

test('a new motion takes over from what is seen, and holds what it does not name', async () => {
  const { animator, element, style, play } = setUp()
  animator.set(element, { opacity: 0, x: 30, y: 12 })
  const entrance = animator.animate(element, { opacity: 1, x: 0, y: 0 })
  play(16, 60)
  const before = new DOMMatrix(style.transform)
  expect(before.e).toBeGreaterThan(0)
  expect(before.e).toBeLessThan(30)

  animator.animate(element, { y: 40 }, { duration: 100 })
  // No frame has passed since the new motion began, so nothing may have moved yet.
  expect(new DOMMatrix(style.transform).toString()).toBe(before.toString())
  play(50)
  // The new motion names only y, so x stays where the entrance was interrupted, while opacity goes
  // on to 1.
  expect(new DOMMatrix(style.transform).e).toBe(before.e)
  play(50, 60)
  expect(new DOMMatrix(style.transform).f).toBe(40)
  expect(style.opacity).toBe('1')
  // Losing its transform does not cancel the entrance, because its opacity ran to the end.
  expect(await entrance.finished).toEqual({ finished: true, cancelled: false })
})

test('starts styles where the element has them, or where it is told', () => {
  const { animator, element, style, play } = setUp()
  style.width = '120px'
  animator.animate(
    element,
    { height: 200, width: 20, '--gap': 8, opacity: 1 },
    { easing: 'cubicIn', duration: 100, from: { opacity: 0.5 } },
  )
  play(16)
  // Width starts from its inline 120px and opacity from the value given; height and --gap have
  // neither and start at 0.
  expect([style.height, style.width, style.getPropertyValue('--gap'), style.opacity]).toEqual([
    '0px',
    '120px',
    '0px',
    '0.5',
  ])
  play(50)
  // Halfway, cubicIn gives 0.5 cubed, or 0.125: height is 200 times that, 25; width is 120 less
  // 100 times that, 107.5; the gap is 8 times that, 1.
  expect([style.height, style.width, style.getPropertyValue('--gap')]).toEqual(['25px', '107.5px', '1px'])
  play(50)
  expect([style.height, style.width, style.getPropertyValue('--gap')]).toEqual(['200px', '20px', '8px'])
})

test('setting a moving property stops its motion', async () => {
  const { animator, element, style, play } = setUp()
  const motion = animator.animate(element, { height: 200 })
  play(16, 60)
  animator.set(element, { height: 10 })
  play(60)
  expect(style.height).toBe('10px')
  expect(await motion.finished).toEqual({ finished: false, cancelled: true })
})

test('under reduced motion the end is written at once', () => {
  const { animator, element, style } = setUp(true)
  animator.animate(element, { scale: 0.97, opacity: 0.5 }, { delay: 100 })
  // The driver has not stepped at all: the delay of 100 ms is skipped along with the motion.
  expect([style.transform, style.opacity]).toEqual(['scale(0.97)', '0.5'])
})

interface DebuggingSession {
  send(method: string, params: object): Promise<void>
}

const emulate = (value: string) =>
  (cdp() as unknown as DebuggingSession).send('Emulation.setEmulatedMedia', {
    features: [{ name: 'prefers-reduced-motion', value }],
  })

// An empty value lifts the emulation, so that one test's setting does not reach the next.
afterEach(() => emulate(''))

test('the engine follows the system setting unless it was told one', async () => {
  const following = createEngine()
  const told = createEngine({ reducedMotion: false })
  expect(following.reducedMotion).toBe(false)
  await emulate('reduce')
  // Polled, since the engine may learn of the change a little after the command returns.
  await expect.poll(() => following.reducedMotion).toBe(true)
  expect(detectReducedMotion()).toBe(true)
  expect(told.reducedMotion).toBe(false)
})

import { getAnimator, getMotionEngine } from './getAnimator'
import type { AnimateOptions, DomAnimator, MotionProps, Playable, Zephyrwise } from './zephyrwise'

const PRESS: AnimateOptions = { duration: 120, easing: 'snappy' }
const RELEASE: AnimateOptions = { duration: 280, easing: 'elasticOut' }
export const REVEAL: AnimateOptions = { duration: 320, easing: 'backOut' }
const NAV_IN: AnimateOptions = { duration: 300, easing: 'backOut' }
const NAV_OUT: AnimateOptions = { duration: 190, easing: 'cubicIn' }

interface Stage {
  animator?: DomAnimator
  engine?: Zephyrwise
}

export function press(element: HTMLElement, animator = getAnimator()): void {
  animator.animate(element, { scale: 0.97, y: 2 }, PRESS)
}

/** It also goes back sideways: an element that was pressed while it was still entering has stopped on its way. */
export function release(element: HTMLElement, animator = getAnimator()): void {
  animator.animate(element, { scale: 1, x: 0, y: 0 }, RELEASE)
}

/** The blocks of a view appear from below. */
export function staggerIn(elements: readonly HTMLElement[], stage?: Stage): Playable {
  return enter(elements, { opacity: 0, y: 14 }, { opacity: 1, y: 0 }, REVEAL, stage)
}

/** Navigation items appear from the left. */
export function staggerNavIn(elements: readonly HTMLElement[], stage?: Stage): Playable {
  return enter(elements, { opacity: 0, x: -14 }, { opacity: 1, x: 0 }, NAV_IN, stage)
}

/** Navigation items leave to the left, from wherever they are. */
export function staggerNavOut(
  elements: readonly HTMLElement[],
  { animator = getAnimator(), engine = getMotionEngine() }: Stage = {},
): Playable {
  return engine.stagger(elements, element => animator.animate(element, { opacity: 0, x: -18 }, NAV_OUT), 22)
}

function enter(
  elements: readonly HTMLElement[],
  from: MotionProps,
  to: MotionProps,
  options: AnimateOptions,
  { animator = getAnimator(), engine = getMotionEngine() }: Stage = {},
): Playable {
  for (const element of elements) animator.set(element, from)
  return engine.stagger(elements, element => animator.animate(element, to, options), 34)
}

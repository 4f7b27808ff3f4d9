import { createEngine } from './zephyrwise/createEngine'
import { DomAnimator } from './zephyrwise/DomAnimator'
import type { Zephyrwise } from './zephyrwise/Zephyrwise'

let engine: Zephyrwise | undefined
let animator: DomAnimator | undefined

/** The page's one motion engine. */
export function getMotionEngine(): Zephyrwise {
  engine ??= createEngine()
  return engine
}

/** The page's one animator: motions that meet on an element hand over to each other only within it. */
export function getAnimator(): DomAnimator {
  animator ??= new DomAnimator(getMotionEngine())
  return animator
}

import { createEngine, DomAnimator, type Zephyrwise } from './zephyrwise'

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

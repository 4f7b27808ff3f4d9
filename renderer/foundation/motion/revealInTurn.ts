import { getAnimator, getMotionEngine } from './getAnimator'
import { REVEAL } from './presets'
import { dropRestingStyles, showInPlace } from './showInPlace'

/** The rest of a group is in place from the start: one after another, the 200th would take seconds. */
const MOST_IN_TURN = 12

/**
 * Lets elements appear from below, group beside group, in each one after another. Returns the clean-up,
 * which shows them all in place.
 */
export function revealInTurn(groups: readonly HTMLElement[][], staggerMs: number): () => void {
  const animator = getAnimator()
  const engine = getMotionEngine()
  const moving = groups.map(group => group.slice(0, MOST_IN_TURN)).filter(group => group.length > 0)
  const elements = moving.flat()
  let cleaned = false

  for (const element of elements) animator.set(element, { opacity: 0, y: 12 })
  const show = (element: HTMLElement) => animator.animate(element, { opacity: 1, y: 0 }, REVEAL)
  const motion = engine.parallel(moving.map(group => () => engine.stagger(group, show, staggerMs)))
  motion.finished.then(() => {
    if (!cleaned) dropRestingStyles(elements)
  })
  return () => {
    cleaned = true
    motion.cancel()
    showInPlace(elements)
  }
}

import { getAnimator } from './getAnimator'

/** Lets an element appear from `y` pixels below its place. Returns the clean-up, which stops it. */
export function enterFromBelow(element: HTMLElement, y: number, duration: number): () => void {
  const animator = getAnimator()
  animator.set(element, { opacity: 0, y })
  const motion = animator.animate(element, { opacity: 1, y: 0 }, { duration, easing: 'backOut' })
  return () => {
    motion.cancel()
  }
}

import { getAnimator } from '../../foundation/motion/getAnimator'
import type { AnimateOptions } from '../../foundation/motion/zephyrwise'

interface Start {
  x?: number
  y?: number
  scale?: number
  /** In pixels, for elements whose style sheet blurs them by `--blur`. */
  blur?: number
}

/** Fades an element of the stage in while it moves from `start` to its place. */
export function arrive(element: HTMLElement | null, start: Start, options: AnimateOptions): void {
  if (!element) return
  const { blur = 0, ...place } = start
  const animator = getAnimator()
  animator.set(element, { ...place, opacity: 0, '--blur': blur })
  animator.animate(element, { x: 0, y: 0, scale: 1, opacity: 1, '--blur': 0 }, options)
}

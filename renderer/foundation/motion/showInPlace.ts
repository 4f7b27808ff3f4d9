import { getAnimator } from './getAnimator'
import { TRANSFORM_DEFAULTS } from './zephyrwise'

/** Ends the motion of elements at once: they stand in their place, styled by the style sheet alone. */
export function showInPlace(elements: readonly HTMLElement[]): void {
  for (const element of elements) getAnimator().set(element, { ...TRANSFORM_DEFAULTS, opacity: 1 })
  dropRestingStyles(elements)
}

/** Leaves the transform of an element that is just being pressed. */
export function dropRestingStyles(elements: readonly HTMLElement[]): void {
  for (const { style } of elements) {
    style.removeProperty('opacity')
    if (style.transform === 'none') style.removeProperty('transform')
  }
}

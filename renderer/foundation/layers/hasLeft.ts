import type { FocusEvent } from 'react'

/**
 * Whether an element has lost the keyboard to another one. It is also told of a blur when somebody looks at another
 * window, but has the keyboard again afterwards.
 */
export function hasLeft({ currentTarget }: FocusEvent): boolean {
  return document.activeElement !== currentTarget
}

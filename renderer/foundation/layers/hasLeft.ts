import type { FocusEvent } from 'react'

/** Whether a blur comes of going on elsewhere in the page. A look at another window leaves the keyboard where it was. */
export function hasLeft({ currentTarget }: FocusEvent): boolean {
  return document.activeElement !== currentTarget
}

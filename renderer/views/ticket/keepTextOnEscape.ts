import type { KeyboardEvent } from 'react'

/**
 * For a field with text that is written nowhere else: the first Escape only leaves it. The next one closes
 * the drawer, and the text is gone.
 */
export function keepTextOnEscape(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Escape' || event.nativeEvent.isComposing) return
  event.preventDefault()
  event.currentTarget.blur()
}

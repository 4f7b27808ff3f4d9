import type { KeyboardEvent } from 'react'

/**
 * For a field whose text was saved nowhere yet: the first Escape only leaves the field, the next one closes the drawer.
 */
export function keepTextOnEscape(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Escape' || event.nativeEvent.isComposing) return
  event.preventDefault()
  event.currentTarget.blur()
}

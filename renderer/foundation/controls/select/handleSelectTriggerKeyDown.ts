import type { KeyboardEvent } from 'react'
import type { SelectMenu } from './useSelectMenu'

/** The keys of a trigger that keeps the focus while its menu is open. */
export function handleSelectTriggerKeyDown(event: KeyboardEvent, menu: SelectMenu): void {
  if (menu.disabled) return
  switch (event.key) {
    case 'ArrowDown':
    case 'ArrowUp':
      event.preventDefault()
      if (menu.open) menu.moveActive(event.key === 'ArrowDown' ? 1 : -1)
      else menu.openMenu()
      return
    case 'Enter':
    case ' ':
      event.preventDefault()
      // A key held down opens the menu; it must not go on to choose.
      if (event.repeat) return
      if (!menu.open) menu.openMenu()
      else if (menu.activeOption) menu.choose(menu.activeOption)
      return
    case 'Escape':
      if (!menu.open) return
      event.preventDefault()
      menu.close()
  }
}

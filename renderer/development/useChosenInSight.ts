import { type RefObject, useEffect } from 'react'

/**
 * Scrolls the chosen entry of a list into sight. Where there is little room, what was chosen opens below the list, and
 * would cover the entry that was pressed.
 */
export function useChosenInSight(list: RefObject<HTMLElement | null>, chosen: string | undefined): void {
  useEffect(() => {
    if (chosen) list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [list, chosen])
}

/*
 * Scrolls the element with the given id into view, no further than needed.
 */
import { useLayoutEffect } from 'react'

export function useScrollActiveSelectOption(activeId: string | undefined): void {
  useLayoutEffect(() => {
    if (activeId) document.getElementById(activeId)?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [activeId])
}

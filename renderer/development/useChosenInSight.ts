import { type RefObject, useEffect } from 'react'

/** Where a list has little room, what is chosen in it opens below it, over the very place that was pressed. */
export function useChosenInSight(list: RefObject<HTMLElement | null>, chosen: string | undefined): void {
  useEffect(() => {
    if (chosen) list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  }, [list, chosen])
}

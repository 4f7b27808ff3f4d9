import type { FocusEvent } from 'react'

/**
 * For the element around a long list of rows, which take a tab index of -1 and are gone through with the arrow keys:
 * Tab comes to the chosen row, or the first in sight, and from there to what stands beside the list.
 */
export const oneTabStop = {
  tabIndex: 0,

  onFocus({ target, currentTarget: list }: FocusEvent<HTMLElement>) {
    // A click on the list's scroll bar focuses the list as well, and is meant for no row.
    if (target === list && !list.matches(':focus-visible')) return
    list.tabIndex = -1
    if (target === list) findEntry(list)?.focus()
  },

  onBlur({ relatedTarget, currentTarget: list }: FocusEvent<HTMLElement>) {
    if (!list.contains(relatedTarget)) list.tabIndex = 0
  },
}

function findEntry(list: HTMLElement): HTMLElement | undefined {
  const { top } = list.getBoundingClientRect()
  const rows = [...list.querySelectorAll<HTMLElement>('button.qm-row')]
  return (
    rows.find(row => row.ariaCurrent) ?? rows.find(row => row.getBoundingClientRect().top >= top) ?? rows[0]
  )
}

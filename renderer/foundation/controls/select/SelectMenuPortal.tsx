import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '../../joinClassNames'
import { measureFor } from '../../layers/measureFor'
import { useEscape } from '../../layers/useEscape'
import { useMenuEnter } from '../../motion/useMenuEnter'
import { computeSelectMenuStyle } from './computeSelectMenuStyle'
import { useDismissibleSelectMenu } from './useDismissibleSelectMenu'
import { useMenuInReach } from './useMenuInReach'
import { useScrollActiveSelectOption } from './useScrollActiveSelectOption'
import type { SelectField } from './useSelectField'
import { useTabThroughMenu } from './useTabThroughMenu'

/** Longer names are cut. */
const MOST_CONTENT_WIDTH = 460

interface SelectMenuPortalProps {
  field: SelectField
  searchable?: boolean
  placement?: 'bottom' | 'top'
  minWidth: number
  children: ReactNode
}

/** Rendered while the menu is open. It lies in the body, where nothing that holds the control can cut it off. */
export function SelectMenuPortal({
  field,
  searchable,
  placement = 'bottom',
  minWidth,
  children,
}: SelectMenuPortalProps) {
  const { triggerRef, close, closeToTrigger } = field
  const menuRef = useRef<HTMLDivElement>(null)
  const contentWidth = useRef(0)

  const place = () => {
    if (!menuRef.current || !triggerRef.current) return
    const { place: trigger, view } = measureFor(menuRef.current, triggerRef.current)
    // The menu stays as wide as its longest name, also when a search leaves only shorter ones.
    if (!contentWidth.current) {
      menuRef.current.style.width = 'max-content'
      contentWidth.current = Math.min(MOST_CONTENT_WIDTH, menuRef.current.offsetWidth)
    }
    const style = computeSelectMenuStyle(trigger, view, {
      placement,
      minWidth: Math.max(minWidth, contentWidth.current),
    })
    for (const [name, value] of Object.entries(style)) menuRef.current.style.setProperty(name, value)
  }
  // The menu has its place before an option is scrolled to, and that before the entrance shrinks the menu.
  useDismissibleSelectMenu(menuRef, triggerRef, place, close)
  useScrollActiveSelectOption(field.activeId)
  useTabThroughMenu(menuRef, triggerRef)
  useMenuInReach(triggerRef)
  useMenuEnter(menuRef, true)
  useLayoutEffect(() => menuRef.current?.querySelector('input')?.focus({ preventScroll: true }), [])

  // The trigger and the search box handle Escape themselves. This is for when the focus has moved on from them.
  useEscape(() => {
    if (menuRef.current?.contains(document.activeElement)) closeToTrigger()
    else close()
  })

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus where it is
    <div
      ref={menuRef}
      className={joinClassNames('qm-popover qm-select__menu', searchable && 'qm-searchable-select__menu')}
      onMouseDown={event => {
        // The focus stays where the keys are handled.
        if (!(event.target instanceof HTMLInputElement)) event.preventDefault()
      }}
    >
      {/* A list may hold nothing but options, and the menu also has a search box and buttons. */}
      <div id={field.listboxId} role="listbox" aria-owns={field.listed.map(field.optionId).join(' ')} />
      {children}
    </div>,
    document.body,
  )
}

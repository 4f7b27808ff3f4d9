/*
 * Draws a strip of tab buttons and reports clicks through onSelect, while the caller decides which
 * tab is active. The arrow keys move the focus along the strip without selecting anything.
 */
import type { LucideIcon } from 'lucide-react'
import { type KeyboardEvent, useRef } from 'react'
import { joinClassNames } from '../joinClassNames'
import { useTabIndicator } from '../motion/useTabIndicator'

interface QmTabsProps<Id extends string> {
  tabs: readonly { id: Id; label: string; icon?: LucideIcon; disabled?: boolean }[]
  activeId: Id
  onSelect: (id: Id) => void
  ariaLabel?: string
  className?: string
}

/** Switches between the sections of one view. */
export function QmTabs<Id extends string>({
  tabs,
  activeId,
  onSelect,
  ariaLabel,
  className,
}: QmTabsProps<Id>) {
  const strip = useRef<HTMLDivElement>(null)
  useTabIndicator(strip, activeId)
  function moveFocus(event: KeyboardEvent<HTMLElement>) {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (!step || event.altKey || event.ctrlKey || event.metaKey) return
    event.preventDefault()
    // Read from the DOM at each key press, so disabled tabs are left out and the order is the one
    // on screen.
    const all = [...strip.current!.querySelectorAll<HTMLElement>('[role="tab"]:enabled')]
    const place = all.indexOf(document.activeElement as HTMLElement)
    // Both ends wrap around. With three tabs, right from the last gives 3 % 3 = 0, and left from
    // the first gives -1, which at() counts from the end.
    all.at((place + step) % all.length)?.focus()
  }
  return (
    <div
      ref={strip}
      role="tablist"
      aria-label={ariaLabel}
      className={joinClassNames('qm-tabs', className)}
      onKeyDown={moveFocus}
    >
      <span className="qm-tabs__indicator" aria-hidden />
      {tabs.map(({ id, label, icon: Icon, disabled }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === activeId}
          className={joinClassNames('qm-tabs__tab', id === activeId && 'qm-tabs__tab--active')}
          disabled={disabled}
          onClick={() => onSelect(id)}
        >
          {Icon && <Icon size={15} />}
          {label}
        </button>
      ))}
    </div>
  )
}

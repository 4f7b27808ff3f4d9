import './filterDropdown.css'
import { ChevronDown, type LucideIcon } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Button } from './Button'
import { Popover } from './Popover'

interface FilterDropdownProps {
  label: string
  /** Heads the menu, where that is not the label. */
  title?: string
  icon?: LucideIcon
  /** What is chosen, in a word or a number; nothing while the filter lets everything through. */
  chosen: ReactNode
  clearLabel: string
  onClear: () => void
  closeOnClear?: boolean
  /** Lines the menu up with the button's end. */
  end?: boolean
  /** `MenuCheckRow`s. */
  children: ReactNode
}

/** A button that tells whether its filter is at work, with a menu of what may be chosen. */
export function FilterDropdown({
  label,
  title = label,
  icon,
  chosen,
  clearLabel,
  onClear,
  closeOnClear = false,
  end,
  children,
}: FilterDropdownProps) {
  const [open, setOpen] = useState(false)
  const active = chosen !== undefined
  return (
    <Popover
      open={open}
      setOpen={setOpen}
      end={end}
      role="menu"
      aria-label={title}
      trigger={
        <Button
          icon={icon}
          className={active ? 'filter-dropdown filter-dropdown--active' : 'filter-dropdown'}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {label}
          {active && <span className="filter-dropdown__chosen">{chosen}</span>}
          {!icon && <ChevronDown size={14} />}
        </Button>
      }
    >
      <p className="qm-menu-title">{title}</p>
      {children}
      <hr className="qm-menu-rule" />
      <button
        type="button"
        role="menuitem"
        className="qm-menu-row"
        disabled={!active}
        onClick={({ currentTarget }) => {
          // Disabled, the button would leave the keyboard nowhere.
          currentTarget.parentElement?.querySelector('button')?.focus()
          onClear()
          if (closeOnClear) setOpen(false)
        }}
      >
        {clearLabel}
      </button>
    </Popover>
  )
}

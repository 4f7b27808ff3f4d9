import type { ReactNode } from 'react'

interface MenuCheckRowProps {
  checked: boolean
  onToggle: () => void
  children: ReactNode
}

/** One of several things to choose in a menu that stays open. */
export function MenuCheckRow({ checked, onToggle, children }: MenuCheckRowProps) {
  return (
    <button
      type="button"
      role="menuitemcheckbox"
      aria-checked={checked}
      className="qm-menu-row"
      onClick={onToggle}
    >
      <span className="qm-check" />
      {children}
    </button>
  )
}

/*
 * Draws the bar that names the current view: an optional icon, a title above a subtitle, then
 * whatever the caller passes as actions. It keeps no state.
 */
import './globalHeader.css'
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

interface GlobalHeaderProps {
  icon?: LucideIcon
  title: string
  subtitle: string
  /** A `HeaderActionCluster`. */
  actions?: ReactNode
}

/** Names the view that is shown, above it. */
export function GlobalHeader({ icon: Icon, title, subtitle, actions }: GlobalHeaderProps) {
  return (
    <header className="global-header">
      {Icon && <Icon />}
      <div className="global-header__names">
        <h1 className="cut">{title}</h1>
        <p className="cut">{subtitle}</p>
      </div>
      {actions}
    </header>
  )
}

/**
 * Gives several actions one wrapping element, so they follow the names as a group.
 */
export function HeaderActionCluster({ children }: { children: ReactNode }) {
  return <div className="header-actions">{children}</div>
}

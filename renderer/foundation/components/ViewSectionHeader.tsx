/*
 * Heads a section with a one-line Heading, which is an h2 as no level is passed, followed by any
 * actions handed in.
 */
import './viewSectionHeader.css'
import type { ReactNode } from 'react'
import { Heading } from './Heading'

interface ViewSectionHeaderProps {
  label: string
  title: string
  actions?: ReactNode
}

export function ViewSectionHeader({ label, title, actions }: ViewSectionHeaderProps) {
  return (
    <header className="bar view-section-header">
      <Heading line label={label} title={title} />
      {actions}
    </header>
  )
}

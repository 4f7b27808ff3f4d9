import { type ReactNode, useRef } from 'react'
import { joinClassNames } from '../joinClassNames'
import { useTabContentEnter } from '../motion/useTabContentEnter'

interface TabPanelProps {
  /** The section shown; its content enters each time this changes. */
  tabKey: string
  className?: string
  children: ReactNode
}

export function TabPanel({ tabKey, className, children }: TabPanelProps) {
  const panel = useRef<HTMLDivElement>(null)
  useTabContentEnter(panel, tabKey)
  return (
    <div ref={panel} className={joinClassNames('tab-panel', className)}>
      {children}
    </div>
  )
}

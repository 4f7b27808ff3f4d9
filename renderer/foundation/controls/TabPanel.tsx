import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { joinClassNames } from '../joinClassNames'
import { useFocusAfterSwitch } from '../layers/useFocusAfterSwitch'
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
  useFocusAfterSwitch(panel, tabKey)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each section opens at its top
  useLayoutEffect(() => {
    panel.current!.scrollTop = 0
  }, [tabKey])
  return (
    <div ref={panel} className={joinClassNames('tab-panel', className)}>
      {children}
    </div>
  )
}

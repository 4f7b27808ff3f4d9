import './rightRail.css'
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { ResizeHandle } from '../../foundation/components/ResizeHandle'
import { useFocusInside } from '../../foundation/layers/useFocusInside'

const minAgentRailWidth = 280
const maxAgentRailWidth = 640

interface RightRailProps {
  /** It stays in the page until it has slid out. */
  open: boolean
  /** Somebody has opened it, or asked something, and is about to type. Not so when it comes back by itself. */
  called: boolean
  onAnswerCall: () => void
  agentRailWidth: number
  onAgentRailWidthChange: (width: number) => void
  onAgentRailWidthCommit: (width: number) => void
  children: ReactNode
}

/** The column at the window's right edge. */
export function RightRail({
  open,
  called,
  onAnswerCall,
  agentRailWidth,
  onAgentRailWidthChange,
  onAgentRailWidthCommit,
  children,
}: RightRailProps) {
  const rail = useRef<HTMLElement>(null)
  const answerCall = useEffectEvent(onAnswerCall)
  useLayoutEffect(() => {
    if (!open || !called) return
    rail.current?.querySelector('textarea')?.focus({ preventScroll: true })
    answerCall()
  }, [open, called])
  useFocusInside(rail, open, called)

  return (
    <aside ref={rail} className="agent-rail" aria-label="Side panel" tabIndex={-1} inert={!open}>
      <ResizeHandle
        label="Resize side panel"
        width={agentRailWidth}
        minWidth={minAgentRailWidth}
        maxWidth={maxAgentRailWidth}
        getAnchorRight={() => window.innerWidth}
        onResize={onAgentRailWidthChange}
        onCommit={onAgentRailWidthCommit}
      />
      {children}
    </aside>
  )
}

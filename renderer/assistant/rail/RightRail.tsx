import './rightRail.css'
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { ResizeHandle } from '../../foundation/components/ResizeHandle'
import { useFocusWhileOpen } from '../../foundation/layers/useFocusWhileOpen'

const minAgentRailWidth = 280
const maxAgentRailWidth = 640
/** The width that navigation and view keep. In a narrow window the rail shrinks to its minimum before they do. */
const restOfWindow = 720

/** The rail's CSS width: what somebody has dragged it to, as far as the window has room. */
export function fitAgentRail(width: number): string {
  return `min(${width}px, max(${minAgentRailWidth}px, 100vw - ${restOfWindow}px))`
}

interface RightRailProps {
  /** A closed rail stays in the page until it has slid out. */
  open: boolean
  /** Somebody has just opened the rail or asked something in it, so the focus goes to its composer. */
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
  useFocusWhileOpen(rail, open, called)

  return (
    <aside ref={rail} className="agent-rail" aria-label="Side panel" tabIndex={-1} inert={!open}>
      <ResizeHandle
        label="Resize side panel"
        width={agentRailWidth}
        minWidth={minAgentRailWidth}
        maxWidth={Math.min(maxAgentRailWidth, Math.max(minAgentRailWidth, innerWidth - restOfWindow))}
        getAnchorRight={() => window.innerWidth}
        onResize={onAgentRailWidthChange}
        onCommit={onAgentRailWidthCommit}
      />
      {children}
    </aside>
  )
}

import './rightRail.css'
import { type ReactNode, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { ResizeHandle } from '../../foundation/components/ResizeHandle'
import { useFocusWhileOpen } from '../../foundation/layers/useFocusWhileOpen'

const minAgentRailWidth = 280
const maxAgentRailWidth = 640
/** What navigation and view need before the rail takes more than its least. */
const restOfWindow = 720

/** As wide as somebody has drawn it, where the window has the room. */
export function fitAgentRail(width: number): string {
  return `min(${width}px, max(${minAgentRailWidth}px, 100vw - ${restOfWindow}px))`
}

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

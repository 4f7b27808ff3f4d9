import './rightRail.css'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { ResizeHandle } from '../../foundation/components/ResizeHandle'
import { useFocusInside } from '../../foundation/layers/useFocusInside'

const minAgentRailWidth = 280
const maxAgentRailWidth = 640

interface RightRailProps {
  /** It stays in the page until it has slid out. */
  open: boolean
  agentRailWidth: number
  onAgentRailWidthChange: (width: number) => void
  onAgentRailWidthCommit: (width: number) => void
  children: ReactNode
}

/** The column at the window's right edge. */
export function RightRail({
  open,
  agentRailWidth,
  onAgentRailWidthChange,
  onAgentRailWidthCommit,
  children,
}: RightRailProps) {
  const rail = useRef<HTMLElement>(null)
  // Whoever opens it has something to ask.
  useLayoutEffect(() => {
    if (open) rail.current?.querySelector('textarea')?.focus({ preventScroll: true })
  }, [open])
  useFocusInside(rail, open)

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

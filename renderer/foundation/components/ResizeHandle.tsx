import { joinClassNames } from '../joinClassNames'
import { useHorizontalResize } from './useHorizontalResize'

interface ResizeHandleProps {
  label: string
  width: number
  minWidth: number
  maxWidth: number
  getAnchorRight: () => number
  onResize: (width: number) => void
  /** Called once, with the width at which the edge was let go. */
  onCommit?: (width: number) => void
}

const STEPS: Record<string, number> = { ArrowLeft: 16, ArrowRight: -16 }

/** The left edge of a drawer or rail; the arrow keys move it as well. */
export function ResizeHandle({ label, width, onCommit, ...options }: ResizeHandleProps) {
  const { isResizing, startResize } = useHorizontalResize(width, { ...options, onCommit })
  const { minWidth, maxWidth, onResize } = options
  // In a narrow window there may be less room than somebody has chosen.
  const shownWidth = Math.min(width, maxWidth)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule between paragraphs cannot be moved
    <div
      className={joinClassNames('qm-resizer', isResizing && 'qm-resizer--active')}
      role="separator"
      aria-orientation="vertical"
      aria-label={label}
      aria-valuemin={minWidth}
      aria-valuemax={maxWidth}
      aria-valuenow={shownWidth}
      tabIndex={0}
      onMouseDown={startResize}
      onKeyDown={event => {
        const step = STEPS[event.key]
        if (!step) return
        event.preventDefault()
        const next = Math.min(maxWidth, Math.max(minWidth, shownWidth + step))
        if (next === shownWidth) return
        onResize(next)
        onCommit?.(next)
      }}
    />
  )
}

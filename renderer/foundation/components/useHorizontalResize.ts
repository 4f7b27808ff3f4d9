/*
 * Tracks a drag from mouse down to mouse up. startResize sets the state, the effect then listens
 * on the window, each move reports a clamped width, and letting go commits the last one.
 */
import { type MouseEvent as ReactMouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react'

interface ResizeOptions {
  minWidth: number
  maxWidth: number
  /** Where the element's right edge stands, in the window. */
  getAnchorRight: () => number
  onResize: (width: number) => void
  onCommit?: (width: number) => void
}

/** Lets people drag the left edge of an element whose right edge stays in its place. */
export function useHorizontalResize(currentWidth: number, options: ResizeOptions) {
  const [isResizing, setIsResizing] = useState(false)
  const latestWidth = useRef(currentWidth)

  // As effect events, follow and finish read the options of the latest render, so the listeners
  // needn't be attached anew during a drag.
  const follow = useEffectEvent(({ clientX }: MouseEvent) => {
    const { minWidth, maxWidth, getAnchorRight, onResize } = options
    // With the right edge at 1200 and the pointer at 850 the width is 350, or 400 if minWidth is
    // 400. Should maxWidth fall below minWidth, maxWidth wins.
    latestWidth.current = Math.min(maxWidth, Math.max(minWidth, Math.round(getAnchorRight() - clientX)))
    onResize(latestWidth.current)
  })
  const finish = useEffectEvent(() => {
    setIsResizing(false)
    options.onCommit?.(latestWidth.current)
  })

  useEffect(() => {
    if (!isResizing) return
    // Passed whole as the listener options, since its signal property is what addEventListener
    // reads; one abort removes both listeners.
    const listeners = new AbortController()
    document.body.classList.add('qm-agent-resizing')
    window.addEventListener('mousemove', event => follow(event), listeners)
    window.addEventListener('mouseup', () => finish(), listeners)
    return () => {
      listeners.abort()
      document.body.classList.remove('qm-agent-resizing')
    }
  }, [isResizing])

  const startResize = (event: ReactMouseEvent) => {
    event.preventDefault()
    // A press without a move then commits the current width, not that of an earlier drag.
    latestWidth.current = currentWidth
    setIsResizing(true)
  }
  return { isResizing, startResize }
}

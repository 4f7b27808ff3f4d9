import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { liesAbove } from '../../foundation/layers/liesAbove'

const LAYERS = '.qm-backdrop, .qm-popover'

const isCovered = (stage: Element) =>
  [...document.querySelectorAll(LAYERS)].some(layer => liesAbove(layer, stage))

interface MeetingKeys {
  onForward: () => void
  onBack: () => void
}

/**
 * Enter and the left and right arrow keys lead through the meeting, wherever the focus is, while nothing lies above the
 * stage. On a button or link that has the focus, Enter presses that instead. The other keys scroll the current step.
 */
export function useMeetingKeys(
  stageRef: RefObject<HTMLElement | null>,
  scrollerRef: RefObject<HTMLElement | null>,
  stepKey: string,
  { onForward, onBack }: MeetingKeys,
): void {
  const go = useEffectEvent((key: string) => (key === 'ArrowLeft' ? onBack() : onForward()))
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when another step is shown
  useLayoutEffect(() => {
    const scroller = scrollerRef.current
    if (!scroller || !stageRef.current) return
    scroller.scrollTop = 0
    if (!isCovered(stageRef.current)) scroller.focus({ preventScroll: true })
  }, [stageRef, scrollerRef, stepKey])
  useEffect(() => {
    const stage = stageRef.current
    if (!stage) return
    const listeners = new AbortController()
    const { signal } = listeners
    window.addEventListener(
      'keydown',
      event => {
        const { key, target } = event
        if (!['ArrowRight', 'ArrowLeft', 'Enter'].includes(key)) return
        if (event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return
        if (!(target instanceof Element) || target.matches('input, textarea')) return
        if (isCovered(stage) || (key === 'Enter' && target.closest('button, a'))) return
        // Otherwise the arrow keys would also move the focus from card to card.
        event.preventDefault()
        event.stopPropagation()
        // A key that is held down goes one step only, not through the whole meeting.
        if (!event.repeat) go(key)
      },
      { capture: true, signal },
    )
    // After a click the focus leaves the clicked control, or the next Enter would press that again. Menus keep it while
    // they are open.
    stage.addEventListener(
      'click',
      ({ detail, target }) => {
        if (detail > 0 && target instanceof Element && !target.closest('[aria-haspopup]'))
          scrollerRef.current?.focus({ preventScroll: true })
      },
      { signal },
    )
    return () => listeners.abort()
  }, [stageRef, scrollerRef])
}

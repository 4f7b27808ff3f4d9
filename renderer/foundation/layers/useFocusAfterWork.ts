import { type RefObject, useLayoutEffect, useRef } from 'react'
import { isFocusLost } from './isFocusLost'
import { rememberPlace } from './rememberPlace'

/**
 * For a box whose buttons are disabled while something runs, and may have gone afterwards. The browser takes the
 * keyboard from a disabled button: once the work has ended, it comes back to the one that was pressed, or to what is
 * next to its place, unless somebody has moved on meanwhile.
 */
export function useFocusAfterWork<Box extends HTMLElement>(running: boolean): RefObject<Box | null> {
  const box = useRef<Box>(null)
  const goOn = useRef<() => void>(undefined)
  useLayoutEffect(() => {
    const { activeElement } = document
    if (running)
      goOn.current = box.current?.contains(activeElement) ? rememberPlace(activeElement) : undefined
    else if (isFocusLost()) goOn.current?.()
  }, [running])
  return box
}

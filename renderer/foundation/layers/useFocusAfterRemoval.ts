import { type RefObject, useLayoutEffect } from 'react'
import { rememberPlace } from './rememberPlace'

/**
 * For a box that leaves the page when a button in it was pressed, such as a row that can be deleted: the keyboard goes on
 * to what stands beside it.
 */
export function useFocusAfterRemoval(boxRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const box = boxRef.current
    return () => {
      const { activeElement, body } = document
      if (!box?.contains(activeElement)) return
      const goOn = rememberPlace(activeElement)
      // Only then is the box out of the page, and known whether another element was given the focus.
      queueMicrotask(() => document.activeElement === body && goOn())
    }
  }, [boxRef])
}

import { type RefObject, useLayoutEffect } from 'react'
import { isFocusLost } from './isFocusLost'
import { rememberPlace } from './rememberPlace'

/**
 * For a box that leaves the page when a button in it was pressed, such as a row that can be deleted: the keyboard goes
 * on to what stands beside it.
 */
export function useFocusAfterRemoval(boxRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const box = boxRef.current
    return () => {
      const { activeElement } = document
      if (!box?.contains(activeElement)) return
      const goOn = rememberPlace(activeElement)
      // When this microtask runs, the box is out of the page, and another element may have been given the focus.
      queueMicrotask(() => isFocusLost() && goOn())
    }
  }, [boxRef])
}

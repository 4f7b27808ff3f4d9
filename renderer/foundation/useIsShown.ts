import { type RefObject, useEffect, useRef } from 'react'

/** Whether the component is still there: for what an answer does that may come later. */
export function useIsShown(): Readonly<RefObject<boolean>> {
  const isShown = useRef(true)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}

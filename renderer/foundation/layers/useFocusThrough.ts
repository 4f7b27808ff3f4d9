import { type RefObject, useLayoutEffect, useRef } from 'react'
import { rememberPlace } from './rememberPlace'

/**
 * For a box whose buttons rest while something runs, and may have gone afterwards: whoever pressed one goes on at its
 * place, unless the keyboard is elsewhere by then.
 */
export function useFocusThrough<Box extends HTMLElement>(running: boolean): RefObject<Box | null> {
  const box = useRef<Box>(null)
  const goOn = useRef<() => void>(undefined)
  useLayoutEffect(() => {
    const { activeElement, body } = document
    if (running)
      goOn.current = box.current?.contains(activeElement) ? rememberPlace(activeElement) : undefined
    else if (activeElement === body) goOn.current?.()
  }, [running])
  return box
}

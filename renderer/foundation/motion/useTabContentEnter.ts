import { type RefObject, useLayoutEffect } from 'react'
import { enterFromBelow } from './enterFromBelow'

export function useTabContentEnter(panelRef: RefObject<HTMLElement | null>, tabKey: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when to play again
  useLayoutEffect(() => {
    if (panelRef.current) return enterFromBelow(panelRef.current, 8, 220)
  }, [panelRef, tabKey])
}

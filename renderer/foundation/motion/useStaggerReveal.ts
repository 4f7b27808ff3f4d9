import { type RefObject, useLayoutEffect } from 'react'
import { revealInTurn } from './revealInTurn'

/** The container's children appear one after another, again for each new key. */
export function useStaggerReveal(containerRef: RefObject<HTMLElement | null>, key: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when to play again
  useLayoutEffect(() => {
    if (!containerRef.current) return
    return revealInTurn([[...containerRef.current.children] as HTMLElement[]], 42)
  }, [containerRef, key])
}

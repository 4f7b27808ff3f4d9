import { type RefObject, useLayoutEffect } from 'react'
import { revealInTurn } from './revealInTurn'

/** The cards of a board appear column beside column, again for each new signature. */
export function useBoardCardStagger(
  boardRef: RefObject<HTMLElement | null>,
  signature: string,
  ready: boolean,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the signature says when to play again
  useLayoutEffect(() => {
    if (!ready || !boardRef.current) return
    const columns = [...boardRef.current.querySelectorAll('.board-column')]
    return revealInTurn(
      columns.map(column => [...column.querySelectorAll<HTMLElement>('.board-card')]),
      40,
    )
  }, [boardRef, signature, ready])
}

import { type RefObject, useLayoutEffect } from 'react'
import { enterFromBelow } from './enterFromBelow'

export function useStandupStageEnter(stageRef: RefObject<HTMLElement | null>, key: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when to play again
  useLayoutEffect(() => {
    if (stageRef.current) return enterFromBelow(stageRef.current, 16, 360)
  }, [stageRef, key])
}

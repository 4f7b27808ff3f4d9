import { type RefObject, useLayoutEffect } from 'react'
import { enterFromBelow } from './enterFromBelow'

/** The stage of a standup enters again for each new key. Without a key it stands in its place at once. */
export function useStandupStageEnter(stageRef: RefObject<HTMLElement | null>, key: string | undefined): void {
  useLayoutEffect(() => {
    if (stageRef.current && key) return enterFromBelow(stageRef.current, 16, 360)
  }, [stageRef, key])
}

import { type RefObject, useLayoutEffect } from 'react'
import { staggerNavIn } from './presets'
import { showInPlace } from './showInPlace'

/** Navigation items appear one after another when the list becomes active. */
export function useNavStaggerIn(navRef: RefObject<HTMLElement | null>, active: boolean): void {
  useLayoutEffect(() => {
    if (!active || !navRef.current) return
    const items = [...navRef.current.children] as HTMLElement[]
    const motion = staggerNavIn(items)
    return () => {
      motion.cancel()
      // Items that stay in the page must not keep the state in which an entrance or exit left them.
      showInPlace(items)
    }
  }, [navRef, active])
}

import { useEffect } from 'react'
import { useStateOf } from './useStateOf'

const NOTICED_MS = 1000

/**
 * Whether people who listen know some news by now. They are no longer live then: whatever is, is read out again when a
 * page comes back that was hidden from screen readers, as it is behind a ticket and on some systems behind any dialog.
 */
export function useIsTold(news: unknown): boolean {
  const [isTold, setTold] = useStateOf(news, false)
  useEffect(() => {
    if (news === undefined) return
    const timer = setInterval(() => {
      // Behind a dialog nobody may have heard them yet.
      if (document.querySelector('[aria-modal]')) return
      clearInterval(timer)
      setTold(true)
    }, NOTICED_MS)
    return () => clearInterval(timer)
  }, [news, setTold])
  return isTold
}

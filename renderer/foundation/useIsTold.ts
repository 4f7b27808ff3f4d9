import { useEffect } from 'react'
import { useStateOf } from './useStateOf'

const NOTICED_MS = 1000

/**
 * Whether people who listen have heard some news by now. The element that holds the news should no longer be a live
 * region then: screen readers read those out again when a page comes back that was hidden from them, as it is behind a
 * ticket and on some systems behind any dialog.
 */
export function useIsTold(news: unknown): boolean {
  const [isTold, setTold] = useStateOf(news, false)
  useEffect(() => {
    if (news === undefined) return
    const timer = setInterval(() => {
      // While a dialog is open, nobody may have heard what stands behind it.
      if (document.querySelector('[aria-modal]')) return
      clearInterval(timer)
      setTold(true)
    }, NOTICED_MS)
    return () => clearInterval(timer)
  }, [news, setTold])
  return isTold
}

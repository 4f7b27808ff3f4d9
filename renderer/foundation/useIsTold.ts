import { useEffect } from 'react'
import { useStateOf } from './useStateOf'

const NOTICED_MS = 1000

/**
 * Whether people who listen know some news. From then on they must no longer stand where they are spoken: a page that was
 * hidden from screen readers, as behind a ticket or on some systems behind a dialog, would be read out when it comes back.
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

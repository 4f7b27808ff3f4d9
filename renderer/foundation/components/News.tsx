import type { ReactNode } from 'react'

interface NewsProps {
  /** What there is to tell, if anything. */
  children: ReactNode
  /** People who listen know it already: see `useIsTold`. */
  isTold?: boolean
}

/**
 * For news that come and go. Screen readers speak what changes in an element that was there before, so this one is
 * always drawn, and takes no room.
 */
export function News({ children, isTold }: NewsProps) {
  return (
    <div className="qm-news" role="status" aria-live={isTold ? 'off' : undefined}>
      {children}
    </div>
  )
}

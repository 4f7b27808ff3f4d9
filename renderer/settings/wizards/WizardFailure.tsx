import { useLayoutEffect, useRef } from 'react'
import { Banner } from '../../foundation/components/Banner'

/** Why a service wasn't connected. It scrolls itself into sight: on a zoomed page the form is longer than its dialog. */
export function WizardFailure({ children }: { children: string }) {
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    box.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <div ref={box}>
      <Banner tone="bad" boxed>
        {children}
      </Banner>
    </div>
  )
}

import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { onTestFinished } from 'vitest'

/** Where tests draw. */
export const host = document.body.appendChild(document.createElement('main'))

let root: Root | undefined

/**
 * Draws as a commit does: whatever is set before the first paint is there afterwards. All of it is gone when the
 * test ends.
 */
export function draw(content: ReactNode): void {
  if (!root) {
    root = createRoot(host)
    onTestFinished(() => {
      root?.unmount()
      root = undefined
      host.removeAttribute('style')
    })
  }
  const current = root
  flushSync(() => current.render(content))
}

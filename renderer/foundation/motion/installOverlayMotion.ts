import { getAnimator } from './getAnimator'

const SELECTOR = '.qm-dialog, .command-palette, .connection-modal, .settings-modal__inline-wizard'

/** An element enters once in its life, also when it is taken out of the page and put back. */
const entered = new WeakSet<HTMLElement>()

/**
 * Lets every dialog that is added to the page rise into its place. Returns the removal. The notices arrive
 * before the next paint, so none is seen in its final state first.
 */
export function installOverlayMotion(root: HTMLElement = document.body): () => void {
  const observer = new MutationObserver(records => {
    for (const node of records.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (!(node instanceof HTMLElement)) continue
      if (node.matches(SELECTOR)) enter(node)
      for (const overlay of node.querySelectorAll<HTMLElement>(SELECTOR)) enter(overlay)
    }
  })
  observer.observe(root, { childList: true, subtree: true })
  return () => observer.disconnect()
}

function enter(overlay: HTMLElement): void {
  if (entered.has(overlay)) return
  entered.add(overlay)
  const animator = getAnimator()
  animator.set(overlay, { opacity: 0, y: 8, scale: 0.97 })
  animator.animate(overlay, { opacity: 1, y: 0, scale: 1 }, { duration: 180, easing: 'backOut' })
}

const ITEMS = 'button:is(.qm-row, .qm-menu-row, .qm-card--interactive):enabled'

type Place = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>

/** How far away an item lies in the direction of each key, or NaN for one that doesn't lie there. */
const DISTANCES: Record<string, (from: Place, to: Place) => number> = {
  ArrowDown: (from, to) => (areInLine(from, to) ? to.top - from.bottom : Number.NaN),
  ArrowUp: (from, to) => (areInLine(from, to) ? from.top - to.bottom : Number.NaN),
  ArrowRight: (from, to) => measureAside(to.left - from.right, from, to),
  ArrowLeft: (from, to) => measureAside(from.left - to.right, from, to),
}

/** Lets the arrow keys go from a row or card to the next one there, in any view or menu. Returns the removal. */
export function installArrowKeys(): () => void {
  const listeners = new AbortController()
  document.addEventListener(
    'keydown',
    event => {
      const { target, key } = event
      const measure = DISTANCES[key]
      if (!measure || event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return
      if (!(target instanceof HTMLElement) || !target.matches(ITEMS)) return
      const next = findNearest(target, measure)
      if (!next) return
      event.preventDefault()
      next.focus({ preventScroll: true })
      next.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    },
    listeners,
  )
  return () => listeners.abort()
}

function findNearest(
  item: HTMLElement,
  measure: (from: Place, to: Place) => number,
): HTMLElement | undefined {
  const from = item.getBoundingClientRect()
  const around = item.closest('.qm-popover, [role="dialog"], main') ?? document
  let nearest: HTMLElement | undefined
  let least = Number.POSITIVE_INFINITY
  for (const other of around.querySelectorAll<HTMLElement>(ITEMS)) {
    const distance = measure(from, other.getBoundingClientRect())
    // Neighbours may share a pixel.
    if (other === item || !(distance > -2) || distance >= least) continue
    nearest = other
    least = distance
  }
  return nearest
}

function areInLine(from: Place, to: Place): boolean {
  return to.left < from.right && to.right > from.left
}

/** An item in the next column is nearer than any in the columns beyond, however high or low it stands. */
function measureAside(gap: number, from: Place, to: Place): number {
  return gap < -1 ? Number.NaN : Math.max(0, gap) * 10_000 + Math.abs(from.top - to.top)
}

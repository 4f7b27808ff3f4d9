import { isTabStop, listTabStops } from './listTabStops'

/**
 * Remembers where an element stands. What it returns gives the keyboard back to the element or, once that has gone or
 * rests, to what is next to its place.
 */
export function rememberPlace(element: Element | null): () => void {
  const around = element ? listAround(element) : []
  return () => {
    const isThere = element?.isConnected && !element.matches(':disabled')
    const next = isThere ? element : findFirstStop(around)
    if (next instanceof HTMLElement) next.focus({ preventScroll: true })
  }
}

/** The element after this one, the one before it, their parent, then what is around the parent, and so on. */
function listAround(element: Element): Element[] {
  const { nextElementSibling: next, previousElementSibling: previous, parentElement: parent } = element
  if (!parent || parent === document.body) return []
  return [...[next, previous].filter(sibling => sibling !== null), parent, ...listAround(parent)]
}

function findFirstStop(places: Element[]): HTMLElement | undefined {
  for (const place of places) {
    if (!place.isConnected) continue
    const stop = [...listTabStops(place), place].find(isTabStop)
    if (stop) return stop
  }
  return undefined
}

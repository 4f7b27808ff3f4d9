const TABBABLE = 'a[href], button, input, textarea, select, [tabindex]'

/** What Tab reaches inside an element, in its order. */
export function listTabStops(box: Element): HTMLElement[] {
  return [...box.querySelectorAll(TABBABLE)].filter(isTabStop)
}

export function isTabStop(element: Element): element is HTMLElement {
  return (
    element instanceof HTMLElement &&
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    element.checkVisibility()
  )
}

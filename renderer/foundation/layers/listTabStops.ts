const TABBABLE = 'a[href], button, input, textarea, select, [tabindex]'

/** What Tab reaches inside an element, in its order. */
export function listTabStops(box: Element): HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>(TABBABLE)].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  )
}

const CONTROLS = 'button, a, input, select, textarea, summary'
/** Marks buttons that create something or ask the assistant: a second press would do so again. */
const ONCE = '[data-once]'

/**
 * Ignores the second half of a double click when it hits something else than the first half, such as the backdrop of a
 * panel that the first half has opened: it would close the panel again, or take the keyboard to nowhere. It is also
 * ignored on buttons that are to be pressed once. Returns the removal.
 */
export function installClickGuard(): () => void {
  const listeners = new AbortController()
  let first: Element | null = null
  const guard = (event: MouseEvent) => {
    const { target, detail } = event
    if (!(target instanceof Element)) return
    // A label hands its click on to its field, as a first one.
    const hit = target.closest('label') ?? target.closest(CONTROLS) ?? target
    if (detail < 2) first = hit
    else if (hit !== first || hit.matches(ONCE)) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  for (const type of ['mousedown', 'click'] as const)
    document.addEventListener(type, guard, { capture: true, signal: listeners.signal })
  return () => listeners.abort()
}

const CONTROLS = 'button, a, input, select, textarea, summary'
/** What makes or asks something anew each time, and costs something. */
const ONCE = '[data-once]'

/**
 * The second half of a double click is meant for what the first half hit. Where that has gone or lies covered, as by
 * the panel that it opened, it counts for nothing: it would close the panel again, or take the keyboard to nowhere. Nor
 * does it count for what is to be pressed once. Returns the removal.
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

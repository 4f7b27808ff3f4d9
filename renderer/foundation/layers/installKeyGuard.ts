const CONTROLS = 'button, a, summary, select, input'
const TYPED = 'input:not([type="checkbox"], [type="radio"], [type="file"])'

/**
 * Enter or Space, held down, presses what it went down on, once. Whatever takes the keyboard meanwhile, such as the
 * dialog that opened, isn't pressed as well. Returns the removal.
 */
export function installKeyGuard(): () => void {
  const listeners = new AbortController()
  let pressed: EventTarget | null = null
  document.addEventListener(
    'keydown',
    event => {
      const { key, target, repeat } = event
      if (key !== 'Enter' && key !== ' ') return
      if (!repeat) pressed = target
      else if (target !== pressed || !isRepeatable(key, target)) {
        event.preventDefault()
        event.stopPropagation()
      }
    },
    { capture: true, signal: listeners.signal },
  )
  return () => listeners.abort()
}

/** A key may go on writing blanks and empty lines, or scrolling the page, but not pressing buttons. */
function isRepeatable(key: string, target: EventTarget | null): boolean {
  if (!(target instanceof Element) || !target.matches(CONTROLS)) return true
  return key === ' ' && target.matches(TYPED)
}

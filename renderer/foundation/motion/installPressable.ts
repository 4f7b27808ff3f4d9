import { press, release } from './presets'

const PRESSABLE = '.qm-btn--primary, .primary-button, .qm-nav-item, .qm-card--interactive'

/** Lets buttons, navigation items and cards give way under the pointer. Returns the removal. */
export function installPressable(root: Document | HTMLElement = document): () => void {
  const listeners = new AbortController()
  // Capturing, so that a view that keeps an event to itself leaves no element pressed.
  const options = { capture: true, signal: listeners.signal }
  let pressed: HTMLElement | undefined

  const onUp = () => {
    if (pressed) release(pressed)
    pressed = undefined
  }
  const onDown = (event: Event) => {
    const element = event.target instanceof Element && event.target.closest<HTMLElement>(PRESSABLE)
    if (!element || element.matches(':disabled, [aria-disabled="true"]')) return
    // A second finger: only one element is remembered, so the first must not stay down.
    onUp()
    pressed = element
    press(element)
  }
  root.addEventListener('pointerdown', onDown, options)
  root.addEventListener('pointerup', onUp, options)
  root.addEventListener('pointercancel', onUp, options)
  return () => listeners.abort()
}

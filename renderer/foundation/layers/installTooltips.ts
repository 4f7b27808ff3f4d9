import { measureFor } from './measureFor'

const TARGETS = '[data-tooltip], .cut'
const DELAY = 450
/** After one tooltip the next comes at once, for this long. */
const WARM = 400
const GAP = 6
const MARGIN = 8

/**
 * Shows the tooltip of whatever is pointed at or reached by keyboard: the text of `data-tooltip`, and the
 * whole text of a `.cut` element that has no room for it. One for the whole page, so that rows by the
 * thousand cost nothing. Returns the removal.
 */
export function installTooltips(): () => void {
  const listeners = new AbortController()
  const options = { capture: true, passive: true, signal: listeners.signal }
  const tip = document.createElement('div')
  tip.className = 'qm-tooltip'
  tip.id = 'qm-tooltip'
  tip.role = 'tooltip'
  let candidate: Element | null | undefined
  let described: Element | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let hiddenAt = -WARM

  const hide = () => {
    clearTimeout(timer)
    candidate = undefined
    if (!tip.isConnected) return
    tip.remove()
    described?.removeAttribute('aria-describedby')
    described = undefined
    hiddenAt = performance.now()
  }
  const show = () => {
    const found = candidate && findText(candidate)
    if (!found) return
    const { element, text } = found
    tip.textContent = text
    document.body.append(tip)
    place(tip, element, element.closest('[data-tooltip-side="right"]') !== null)
    if (text === element.getAttribute('aria-label') || element.hasAttribute('aria-describedby')) return
    element.setAttribute('aria-describedby', tip.id)
    described = element
  }
  const aim = (target: EventTarget | null) => {
    const next = target instanceof Element ? target.closest(TARGETS) : null
    if (next === candidate) return
    hide()
    candidate = next
    if (next) timer = setTimeout(show, performance.now() - hiddenAt < WARM ? 0 : DELAY)
  }

  // A list that scrolls, or a view that opens, puts something else under a pointer that rests: nobody asked about it.
  let [x, y] = [-1, -1]
  let slidUnder = false
  document.addEventListener(
    'pointerover',
    ({ target, clientX, clientY }) => {
      slidUnder = clientX === x && clientY === y
      if (slidUnder) hide()
      else aim(target)
    },
    options,
  )
  document.addEventListener(
    'pointermove',
    ({ target, clientX, clientY }) => {
      ;[x, y] = [clientX, clientY]
      if (!slidUnder) return
      slidUnder = false
      aim(target)
    },
    options,
  )
  document.documentElement.addEventListener('pointerleave', hide, { signal: listeners.signal })
  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (target instanceof Element && target.matches(':focus-visible')) aim(target)
    },
    options,
  )
  for (const event of ['focusout', 'pointerdown', 'keydown', 'wheel', 'scroll'])
    document.addEventListener(event, hide, options)

  return () => {
    hide()
    listeners.abort()
  }
}

/** Measuring waits until the tooltip is due: it makes the browser lay out the page. */
function findText(start: Element): { element: Element; text: string } | undefined {
  for (
    let element: Element | null | undefined = start;
    element;
    element = element.parentElement?.closest(TARGETS)
  ) {
    const cut = element.classList.contains('cut')
    const text = (element.getAttribute('data-tooltip') ?? (cut && element.textContent)) || ''
    if (text && (!cut || element.scrollWidth > element.clientWidth)) return { element, text }
  }
  return undefined
}

/** Below the element, above it where there is no room, or beside it where others follow below. */
function place(tip: HTMLElement, element: Element, beside: boolean): void {
  const { place: target, view } = measureFor(tip, element)
  const { offsetWidth: width, offsetHeight: height } = tip
  if (beside) {
    tip.style.top = `${Math.max(MARGIN, target.top + (target.height - height) / 2)}px`
    tip.style.left = `${target.right + GAP}px`
    return
  }
  const below = target.bottom + GAP
  const top = below + height + MARGIN > view.height ? target.top - GAP - height : below
  const left = Math.min(target.left + (target.width - width) / 2, view.width - width - MARGIN)
  tip.style.top = `${Math.max(MARGIN, top)}px`
  tip.style.left = `${Math.max(MARGIN, left)}px`
}

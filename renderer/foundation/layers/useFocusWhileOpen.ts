import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react'
import { isFocusLost } from './isFocusLost'
import { listTabStops } from './listTabStops'
import { rememberPlace } from './rememberPlace'

/** Boxes that have closed. Some stay in the page, and open again. */
const closedBoxes = new WeakSet<HTMLElement>()

/**
 * Where the keyboard was before a box that closes right now. When another box opens in its place, that one gives the
 * keyboard back there in the end.
 */
let handedOn: Element | null = null

/**
 * For a box that opened while the keyboard was nowhere. The keyboard goes to the record that the box showed, which is
 * marked in its list, or without such a list to the beginning of the view, if the box lay over that. After any other
 * box it stays nowhere: the next key must not press a button by chance.
 */
function focusShownRecord(wasOverView: boolean): void {
  const main = document.querySelector('main')
  const record = main?.querySelector<HTMLElement>('[aria-current="true"]')
  const next = record ?? (main && wasOverView ? listTabStops(main)[0] : undefined)
  next?.focus()
}

/** Waits for the end of a switch between workspaces, during which no element can take the focus. */
function oncePageIsFree(run: () => void): void {
  const { body } = document
  const observer = new MutationObserver(() => {
    observer.disconnect()
    if (isFocusLost()) run()
  })
  if (body.inert) observer.observe(body, { attributeFilter: ['inert'] })
  else run()
}

/**
 * For a box that opens over the page or beside it. The keyboard moves into it, unless a field there has taken it
 * already, and when the box closes, back to where it was. With `enter` false, as for a panel that opens by itself, the
 * keyboard stays where it is, and only comes back from the box if somebody went there.
 */
export function useFocusWhileOpen(boxRef: RefObject<HTMLElement | null>, active = true, enter = true): void {
  // A field with autoFocus takes the focus before any effect runs.
  const [focusedBefore] = useState(() => document.activeElement)
  const goIn = useEffectEvent((box: HTMLElement) => {
    if (enter) box.focus({ preventScroll: true })
  })
  useLayoutEffect(() => {
    const box = boxRef.current
    if (!active || !box) return
    closedBoxes.delete(box)
    const taken = box.contains(document.activeElement)
    const before = taken ? focusedBefore : document.activeElement
    const opener = before === document.body || !before?.isConnected ? (handedOn ?? before) : before
    // What opened it may have gone with its view, as on the way to a record in another one.
    const wasOverView = box.closest('main') !== null
    const giveBack =
      opener && opener !== document.body ? rememberPlace(opener) : () => focusShownRecord(wasOverView)
    if (!taken) goIn(box)
    return () => {
      closedBoxes.add(box)
      handedOn = opener
      // When this microtask runs, the box is out of the page, and another element may have been given the focus.
      queueMicrotask(() => {
        handedOn = null
        if (closedBoxes.has(box) && isFocusLost(box)) oncePageIsFree(giveBack)
      })
    }
  }, [boxRef, active, focusedBefore])
}

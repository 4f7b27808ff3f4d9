import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react'
import { listTabStops } from './listTabStops'
import { rememberPlace } from './rememberPlace'

const left = new WeakSet<HTMLElement>()

/** Where the keyboard was before a box that closes right now. One that opens in its place hands it back in the end. */
let handedOn: Element | null = null

/**
 * The record that was shown is marked in its list. Without a list, what lay over the view gives way to its beginning.
 * After any other box the keyboard is nowhere, as it was before: the next key must not press a button by chance.
 */
function focusShownRecord(wasOverView: boolean): void {
  const main = document.querySelector('main')
  const record = main?.querySelector<HTMLElement>('[aria-current="true"]')
  const next = record ?? (main && wasOverView ? listTabStops(main)[0] : undefined)
  next?.focus()
}

/** While workspaces are switched, no element takes the focus. */
function oncePageIsFree(run: () => void): void {
  const { body } = document
  const observer = new MutationObserver(() => {
    observer.disconnect()
    if (document.activeElement === body) run()
  })
  if (body.inert) observer.observe(body, { attributeFilter: ['inert'] })
  else run()
}

/**
 * For a box that opens over the page or beside it. The keyboard moves into it, unless a field there has taken it already,
 * and when the box closes, back to where it was. With `enter` false, as for a panel that opens by itself, the keyboard
 * stays where it is, and only comes back from the box if somebody went there.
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
    left.delete(box)
    const taken = box.contains(document.activeElement)
    const before = taken ? focusedBefore : document.activeElement
    const opener = before === document.body || !before?.isConnected ? (handedOn ?? before) : before
    // What opened it may have gone with its view, as on the way to a record in another one.
    const wasOverView = box.closest('main') !== null
    const giveBack =
      opener && opener !== document.body ? rememberPlace(opener) : () => focusShownRecord(wasOverView)
    if (!taken) goIn(box)
    return () => {
      left.add(box)
      handedOn = opener
      // Only then is the box out of the page, and known whether another element was given the focus.
      queueMicrotask(() => {
        handedOn = null
        const focused = document.activeElement
        const free = !focused || focused === document.body || box.contains(focused)
        if (left.has(box) && free) oncePageIsFree(giveBack)
      })
    }
  }, [boxRef, active, focusedBefore])
}

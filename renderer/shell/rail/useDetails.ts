import { type FocusEvent, type PointerEvent, useState } from 'react'
import { useEscape } from '../../foundation/layers/useEscape'

/**
 * Whether details of an element are due: while the pointer is over it or the keyboard's focus inside it, unless
 * Escape has sent them away. Each look renders the element anew, so the times in it are those of the moment.
 */
export function useDetails() {
  const [pointed, setPointed] = useState(false)
  const [focused, setFocused] = useState(false)
  const shown = pointed || focused
  const hide = () => {
    setPointed(false)
    setFocused(false)
  }
  useEscape(hide, shown)
  return {
    shown,
    hide,
    watch: {
      // React tells no `onPointerEnter` when the element takes the place of one that went under a resting pointer.
      onPointerOver: ({ currentTarget, relatedTarget }: PointerEvent) => {
        if (!holds(currentTarget, relatedTarget)) setPointed(true)
      },
      onPointerLeave: () => setPointed(false),
      // A press leaves the focus behind, though the pointer has long moved on.
      onFocus: ({ target }: FocusEvent) => setFocused(target.matches(':focus-visible')),
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (!holds(currentTarget, relatedTarget)) setFocused(false)
      },
    },
  }
}

const holds = (element: Element, other: EventTarget | null) => element.contains(other as Node | null)

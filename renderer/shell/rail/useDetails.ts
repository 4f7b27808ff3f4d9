import { type FocusEvent, useState } from 'react'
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
      onPointerEnter: () => setPointed(true),
      onPointerLeave: () => setPointed(false),
      // A press leaves the focus behind, though the pointer has long moved on.
      onFocus: ({ target }: FocusEvent) => setFocused(target.matches(':focus-visible')),
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (!currentTarget.contains(relatedTarget)) setFocused(false)
      },
    },
  }
}

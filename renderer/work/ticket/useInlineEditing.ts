import { type FocusEvent, type KeyboardEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { hasLeft } from '../../foundation/layers/hasLeft'

/**
 * For a text that a click turns into a field, unless it is busy. Enter and leaving the field keep what was typed,
 * Escape reverts it.
 */
export function useInlineEditing(revert: () => void, busy: boolean) {
  const [editing, setEditing] = useState(false)
  const triggerRef = useRef<HTMLButtonElement>(null)
  return {
    editing,
    triggerProps: {
      ref: triggerRef,
      'aria-disabled': busy || undefined,
      onClick: () => setEditing(!busy),
    },
    fieldProps: {
      autoFocus: true,
      onFocus: ({ currentTarget }: FocusEvent<HTMLInputElement | HTMLTextAreaElement>) =>
        currentTarget.setSelectionRange(currentTarget.value.length, currentTarget.value.length),
      onBlur(event: FocusEvent) {
        if (hasLeft(event)) setEditing(false)
      },
      onKeyDown(event: KeyboardEvent) {
        if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return
        event.preventDefault()
        if (event.key === 'Escape') revert()
        flushSync(() => setEditing(false))
        triggerRef.current?.focus({ preventScroll: true })
      },
    },
  }
}
